/**
 * Holds the content of the guided tour and translates between tabs and paths. A step names the
 * control to highlight and the tab that contains it. The tour compares that tab with the one found
 * from the current path: if they differ, it opens the step's tab through its path, and it
 * highlights nothing until both agree.
 */
export type TourTab = 'index' | 'wallet' | 'routes' | 'activity' | 'profile';
export type TourTarget = 'destination' | 'map' | 'wallet' | 'travel' | 'activity' | 'profile';

export interface SpotlightStep {
  /**
   * Selects the registered view to measure and the margins around it. It is also the React key of
   * the step's dot, so it has to be unique.
   */
  key: TourTarget;
  tab: TourTab;
  title: string;
  text: string;
}

/**
 * The order is the order of the tour, and the index is the step number in its state. Neighbouring
 * steps on the same tab, like the first two, need no navigation.
 */
export const TOUR_STEPS: readonly SpotlightStep[] = [
  {
    key: 'destination',
    tab: 'index',
    title: 'Dos formas de viajar',
    text: 'Busca un destino para planificar o elige un vehículo directamente en el mapa de Inicio.',
  },
  {
    key: 'map',
    tab: 'index',
    title: 'Vehículos en tiempo real',
    text: 'Amplía el mapa. Consulta el sentido, los puestos, el confort y la llegada estimada. Toca un vehículo para solicitar puestos.',
  },
  {
    key: 'wallet',
    tab: 'wallet',
    title: 'Consulta tu saldo',
    text: 'Revisa tu saldo, tus recargas y los movimientos. Consulta las formas de pago disponibles antes de confirmar.',
  },
  {
    key: 'travel',
    tab: 'routes',
    title: 'Planifica desde Viajar',
    text: 'Elige el destino y revisa el precio y los desvíos disponibles. La recogida con desvío requiere 4 puestos o viaje privado. También puedes programar.',
  },
  {
    key: 'activity',
    tab: 'activity',
    title: 'Revisa tu actividad',
    text: 'Consulta tu historial de viajes y la sección de movimientos de tu cuenta.',
  },
  {
    key: 'profile',
    tab: 'profile',
    title: 'Administra tu perfil',
    text: 'Actualiza tus datos, consulta tus lugares guardados y encuentra ayuda y seguridad.',
  },
];

export const TAB_PATHS = {
  index: '/passenger/(tabs)',
  wallet: '/passenger/(tabs)/wallet',
  routes: '/passenger/(tabs)/routes',
  activity: '/passenger/(tabs)/activity',
  profile: '/passenger/(tabs)/profile',
} as const satisfies Record<TourTab, string>;

/** The tab that a path belongs to, or null if it is outside the five tabs. */
export function tabFromPath(path: string): TourTab | null {
  // Groups in parentheses may be present or absent in a path, so they are dropped:
  // "/passenger/(tabs)/profile/security" leaves passenger, profile and security, which gives
  // "profile".
  const segments = path.split('/').filter((segment) => segment && !segment.startsWith('('));
  const passenger = segments.indexOf('passenger');
  if (passenger < 0) return null;
  const tab = segments[passenger + 1] ?? 'index';
  // Checks own keys only, so an inherited name such as "constructor" isn't taken for a tab.
  return Object.hasOwn(TAB_PATHS, tab) ? (tab as TourTab) : null;
}
