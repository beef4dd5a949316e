export { ProvisionalHome as default } from '@/passenger/home/ProvisionalHome';
