import type { Href } from 'expo-router';

import { SOCIAL_HANDLE } from '@/core/settings';
import type { IconName } from '@/core/ui/Icon';
import { plural } from '@/domain/plural';
import { moneyUsd } from '@/passenger/ride/money';

import type { Hub } from './useHub';

export type HubFacts = Omit<Hub, 'profile' | 'person'>;

export interface HubLink {
  icon: IconName;
  label: string;
  value?: string;
  path: Href;
}

const page = (name: string) => `/passenger/(tabs)/profile/${name}` as Href;

export const freeRidesTitle = (count: number | null) =>
  count ? `Tienes ${count} viaje${plural(count)} gratis` : 'Tu próximo viaje puede salir gratis';

export function standing({ reputation }: Pick<HubFacts, 'reputation'>): string {
  if (reputation?.isNew) return 'Nueva cuenta';
  return `${(reputation?.score ?? 5).toFixed(1)} · ${reputation?.label || 'Confiable'}`;
}

function reputationValue({ reputation }: HubFacts): string | undefined {
  if (!reputation) return undefined;
  if (reputation.isNew) return 'Empieza con tu primer viaje';
  return `${reputation.score.toFixed(1)} · ${reputation.reliabilityPct}% confiable`;
}

function tripsValue({ tripCount }: HubFacts): string | undefined {
  if (tripCount === null) return undefined;
  return tripCount ? `${tripCount} completados` : 'Aún no tienes viajes';
}

/** The links to everything about rides: the trips, places, drivers, balance and support. */
export const quickActions = (facts: HubFacts): HubLink[] => [
  {
    icon: 'calendar-outline',
    label: 'Viajes programados',
    value: 'Reserva y próximos viajes',
    path: page('scheduled-rides'),
  },
  {
    icon: 'car-sport-outline',
    label: 'Viajes realizados',
    value: tripsValue(facts),
    path: page('trips'),
  },
  {
    icon: 'star-outline',
    label: 'Reputación',
    value: reputationValue(facts),
    path: page('reputation'),
  },
  {
    icon: 'location-outline',
    label: 'Lugares guardados',
    value: facts.placeCount ? `${facts.placeCount} guardados` : 'Agrega tus frecuentes',
    path: page('favorites'),
  },
  {
    icon: 'heart-outline',
    label: 'Conductores favoritos',
    value: facts.driverCount ? `${facts.driverCount} guardados` : 'Tus conductores preferidos',
    path: page('favorite-drivers'),
  },
  {
    icon: 'wallet-outline',
    label: 'Saldo',
    value: facts.balance === null ? undefined : `${moneyUsd(facts.balance)} disponible`,
    path: page('wallet'),
  },
  {
    icon: 'headset-outline',
    label: 'Soporte',
    value: 'Ayuda y seguimiento',
    path: page('support'),
  },
];

export const accountActions = ({ unread, freeRides }: HubFacts): HubLink[] => [
  {
    icon: 'person-outline',
    label: 'Datos personales',
    value: 'Foto, nombre, teléfono, ciudad y contacto',
    path: page('edit'),
  },
  {
    icon: 'notifications-outline',
    label: 'Notificaciones',
    value: unread ? `${unread} pendientes` : 'Todo al día',
    path: page('notifications'),
  },
  {
    icon: 'gift-outline',
    label: 'Invita y gana',
    value: freeRides
      ? `${freeRides} viaje${plural(freeRides)} gratis disponible${plural(freeRides)}`
      : 'Invita amigos a Kelto',
    path: page('referrals'),
  },
  {
    icon: 'options-outline',
    label: 'Alertas y movilidad',
    value: 'Cercanía y modo silencioso',
    path: page('preferences'),
  },
  {
    icon: 'shield-checkmark-outline',
    label: 'Seguridad',
    value: 'Contraseña, biometría y sesiones',
    path: page('security'),
  },
  {
    icon: 'globe-outline',
    label: 'Kelto en redes',
    value: `${SOCIAL_HANDLE} · Instagram, TikTok y Facebook`,
    path: page('social'),
  },
  {
    icon: 'document-text-outline',
    label: 'Privacidad y términos',
    value: 'Ubicación, datos, cuenta y documentos legales',
    path: page('legal'),
  },
];
