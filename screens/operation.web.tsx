export { default } from '@/start/construction/ConstructionScreen';
