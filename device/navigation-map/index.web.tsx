export { GuidedMap, PlainMap } from './DrawnMap';
