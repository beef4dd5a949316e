export { browserPictures as pictures } from './browserPictures';
