import { hide, paint } from '@/device/map/styleRules';
import type { MapStyleRule } from '@/device/map/types';

/**
 * A plain map with roads, water and names. Shops, stations and the like would hide the vehicles.
 */

export const CLEAN_MOBILITY_MAP_STYLE: MapStyleRule[] = [
  paint('#eef3f6', 'geometry'),
  paint('#526779', 'labels.text.fill'),
  paint('#f8fbfc', 'labels.text.stroke'),
  paint('#173f62', 'labels.text.fill', 'administrative.locality'),
  paint('#607789', 'labels.text.fill', 'administrative.neighborhood'),
  paint('#f1f5f7', 'geometry', 'landscape'),
  hide('poi'),
  hide('poi', 'labels'),
  hide('poi', 'labels.icon'),
  hide('poi', 'labels.text'),
  hide('poi.business'),
  hide('poi.attraction'),
  hide('poi.government'),
  hide('poi.medical'),
  hide('poi.place_of_worship'),
  hide('poi.school'),
  hide('poi.sports_complex'),
  hide('poi.park', 'labels'),
  hide('transit'),
  hide('transit', 'labels'),
  hide('transit.station'),
  paint('#ffffff', 'geometry', 'road'),
  paint('#d9e2e8', 'geometry.stroke', 'road'),
  hide('road', 'labels.icon'),
  paint('#425c70', 'labels.text.fill', 'road.arterial'),
  paint('#dce9ef', 'geometry', 'road.highway'),
  paint('#c4d6df', 'geometry.stroke', 'road.highway'),
  paint('#304f68', 'labels.text.fill', 'road.highway'),
  paint('#cfe9f2', 'geometry', 'water'),
  paint('#5f8395', 'labels.text.fill', 'water'),
];

export const DARK_MOBILITY_MAP_STYLE: MapStyleRule[] = [
  paint('#111C2B', 'geometry'),
  paint('#9FB0C3', 'labels.text.fill'),
  paint('#111C2B', 'labels.text.stroke'),
  paint('#D8E3EF', 'labels.text.fill', 'administrative.locality'),
  paint('#8FA2B8', 'labels.text.fill', 'administrative.neighborhood'),
  hide('poi'),
  hide('transit'),
  paint('#26364A', 'geometry', 'road'),
  paint('#1A293B', 'geometry.stroke', 'road'),
  hide('road', 'labels.icon'),
  paint('#B4C0CF', 'labels.text.fill', 'road'),
  paint('#354B63', 'geometry', 'road.highway'),
  paint('#26394E', 'geometry.stroke', 'road.highway'),
  paint('#081827', 'geometry', 'water'),
  paint('#6F879E', 'labels.text.fill', 'water'),
];
