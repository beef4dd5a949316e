export { OperationScreen as default } from '@/driver/operation/OperationScreen';
export { ErrorBoundary } from '@/driver/operation/OperationError';
