export { expoPictures as pictures } from './expoPictures';
