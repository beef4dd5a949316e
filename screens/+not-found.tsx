export { Index as default } from '@/start/Entry';
