export { Login as default } from '@/passenger/shell/auth/Login';
