export { WebOperationScreen as default } from '@/web/operation/OperationScreen';
