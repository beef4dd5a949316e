export { default } from '@/start/Layout';
export { RootError as ErrorBoundary } from '@/start/RootError';
