export { redirectSystemPath } from '@/start/outerAddress';
