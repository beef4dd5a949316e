export { Register as default } from '@/passenger/shell/auth/Register';
