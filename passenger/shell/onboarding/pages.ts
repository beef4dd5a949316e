/*
 * Holds the texts, icons and artwork kinds of the guide as plain data. The order of PAGES is the
 * order in which the guide turns, and its length sets the number of dots, the step label and which
 * page is the last. The screen and the hook adapt to another page by themselves, but the tests
 * count on four.
 */
import type { IconName } from '@/core/ui/Icon';

/**
 * Chooses the artwork and is also the React key of the page's dot, so two pages with the same kind
 * would clash.
 */
export type ArtworkKind = 'live' | 'plan' | 'detour' | 'location';

export interface GuidePage {
  eyebrow: string;
  title: string;
  text: string;
  art: ArtworkKind;
  /**
   * The text is the React key of its row, so it must not repeat within a page.
   */
  points: { icon: IconName; text: string }[];
}

/**
 * The page about the location has to stay last: the main button asks for that permission on the
 * last page, whatever the entry there says.
 */
export const PAGES: readonly GuidePage[] = [
  {
    eyebrow: 'INICIO · EN TIEMPO REAL',
    title: 'Tu próximo KELTO, a la vista',
    text: 'Descubre los vehículos que circulan por tu trayecto antes de salir.',
    art: 'live',
    points: [
      { icon: 'time-outline', text: 'Consulta puestos, sentido, confort y llegada estimada.' },
      { icon: 'expand-outline', text: 'Amplía el mapa y sigue la línea de movimiento.' },
      {
        icon: 'people-outline',
        text: 'Toca un vehículo para solicitar puestos y acordar tu bajada sobre el trayecto.',
      },
    ],
  },
  {
    eyebrow: 'VIAJAR · PLANIFICADOR',
    title: 'Elige adónde quieres ir',
    text: 'Indica tu destino y KELTO buscará un trayecto compatible con tu viaje.',
    art: 'plan',
    points: [
      { icon: 'pricetag-outline', text: 'Consulta la tarifa y el total antes de confirmar.' },
      { icon: 'car-sport-outline', text: 'Elige puestos compartidos o un viaje privado.' },
      { icon: 'calendar-outline', text: 'Viaja ahora o consulta las opciones para programar.' },
    ],
  },
  {
    eyebrow: 'RECOGIDA Y BAJADA',
    title: 'Tú eliges cómo llegar',
    text: 'Si estás fuera del trayecto, revisa las alternativas de recogida y bajada disponibles.',
    art: 'detour',
    points: [
      { icon: 'walk-outline', text: 'Camina al punto de acceso o baja sobre el trayecto.' },
      {
        icon: 'location-outline',
        text: 'Cotiza la bajada en tu destino si el desvío está disponible.',
      },
      {
        icon: 'people-outline',
        text: 'El desvío de recogida solo aplica a 4 puestos o viaje privado.',
      },
    ],
  },
  {
    eyebrow: 'UBICACIÓN Y SEGUIMIENTO',
    title: 'Muévete con más confianza',
    text: 'Permite la ubicación para encontrar tu acceso al trayecto, calcular llegadas y seguir tu viaje.',
    art: 'location',
    points: [
      {
        icon: 'navigate-outline',
        text: 'Consulta dónde viene tu conductor y el punto de encuentro.',
      },
      { icon: 'notifications-outline', text: 'Recibe avisos sobre el estado de tu viaje.' },
      { icon: 'settings-outline', text: 'Puedes cambiar el permiso de ubicación en Ajustes.' },
    ],
  },
];
