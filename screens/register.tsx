export { RegisterDriverApplication as default } from '@/driver/account/register/RegisterDriverApplication';
