import { NO_UNIT } from '@/driver/home/trayectos/EmptyState';

/** Messages for a driver who can't start the workday yet. */

export const TELL_NO_UNIT = {
  title: NO_UNIT.title,
  message: NO_UNIT.text,
  tone: 'warning',
  icon: 'hourglass-outline',
} as const;

export const NO_DIRECTIONS = {
  title: 'Sentidos no disponibles',
  message:
    'Este trayecto todavía no tiene sus sentidos operativos confirmados. Actualiza la lista o revisa ADMIN.',
  tone: 'warning',
  icon: 'map-outline',
} as const;
