export { default } from '@/start/Layout';
