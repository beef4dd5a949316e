import type { ImageSourcePropType } from 'react-native';

/** The pictures of vehicles and of the passenger on a map. */
export const MAP_ARTWORK = {
  live: require('@/assets/passenger/map/kelto-vehicle-native-live.png'),
  'live-favorite': require('@/assets/passenger/map/kelto-vehicle-native-live-favorite.png'),
  'live-selected': require('@/assets/passenger/map/kelto-vehicle-native-live-selected.png'),
  'live-selected-favorite': require('@/assets/passenger/map/kelto-vehicle-native-live-selected-favorite.png'),
  stale: require('@/assets/passenger/map/kelto-vehicle-native-stale.png'),
  'stale-favorite': require('@/assets/passenger/map/kelto-vehicle-native-stale-favorite.png'),
  'stale-selected': require('@/assets/passenger/map/kelto-vehicle-native-stale-selected.png'),
  'stale-selected-favorite': require('@/assets/passenger/map/kelto-vehicle-native-stale-selected-favorite.png'),
  offline: require('@/assets/passenger/map/kelto-vehicle-native-offline.png'),
  'offline-favorite': require('@/assets/passenger/map/kelto-vehicle-native-offline-favorite.png'),
  'offline-selected': require('@/assets/passenger/map/kelto-vehicle-native-offline-selected.png'),
  'offline-selected-favorite': require('@/assets/passenger/map/kelto-vehicle-native-offline-selected-favorite.png'),
  demo: require('@/assets/passenger/map/kelto-vehicle-native-demo.png'),
  'demo-selected': require('@/assets/passenger/map/kelto-vehicle-native-demo-selected.png'),
  passenger: require('@/assets/passenger/map/kelto-passenger-dot.png'),
} satisfies Record<string, ImageSourcePropType>;

export type ArtworkKey = keyof typeof MAP_ARTWORK;

/**
 * The name of the same picture in the Android app's package, which has each vehicle in two sizes.
 */
export const packageName = (key: ArtworkKey, small = false) =>
  `kelto_pin_${key.replaceAll('-', '_')}${small ? '_small' : ''}`;

const STALE = ['#F59E0B', '#E5A62B'];
const OFFLINE = ['#E44949', '#D64545'];

type Signal = 'live' | 'stale' | 'offline';

export function androidVehicleKey(
  signalColor: string | null | undefined,
  selected: boolean,
  favorite: boolean,
) {
  const color = (signalColor || '').toUpperCase();
  const signal: Signal = STALE.includes(color)
    ? 'stale'
    : OFFLINE.includes(color)
      ? 'offline'
      : 'live';
  return `${signal}${selected ? '-selected' : ''}${favorite ? '-favorite' : ''}` as const;
}
