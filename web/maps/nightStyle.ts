import { hide, paint } from '@/device/map/styleRules';
import type { MapStyleRule } from '@/device/map/types';

export const NIGHT_MAP_STYLE: MapStyleRule[] = [
  paint('#111C2B', 'geometry'),
  paint('#AAB8C8', 'labels.text.fill'),
  paint('#111C2B', 'labels.text.stroke'),
  hide('poi'),
  hide('transit'),
  paint('#26364A', 'geometry', 'road'),
  paint('#19283A', 'geometry.stroke', 'road'),
  hide('road', 'labels.icon'),
  paint('#C0CAD6', 'labels.text.fill', 'road'),
  paint('#354B63', 'geometry', 'road.highway'),
  paint('#081827', 'geometry', 'water'),
  paint('#71869B', 'labels.text.fill', 'water'),
];
