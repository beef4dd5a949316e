export { ProvisionalHome as default } from '@/start/construction/ProvisionalHome';
