export { Forgot as default } from '@/passenger/shell/auth/ForgotPassword';
