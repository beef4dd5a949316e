export { default } from '@/start/construction/ConstructionStack';
