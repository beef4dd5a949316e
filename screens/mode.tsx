export { ModeScreen as default } from '@/start/mode/ModeScreen';
