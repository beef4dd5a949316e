export { WhatsApp as default } from '@/driver/account/whatsapp/WhatsApp';
