export { Login as default } from '@/start/sign-in/Login';
