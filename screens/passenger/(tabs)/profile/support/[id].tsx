export { SupportConversation as default } from '@/passenger/profile/support/SupportConversation';
