export { Activity as default } from '@/passenger/activity/Activity';
