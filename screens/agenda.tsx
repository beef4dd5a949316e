export { default } from '@/driver/agenda/Agenda';
