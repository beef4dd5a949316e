import type { Comfort } from '@/domain/values';

import { type RideChoice, RideChoices } from './RideChoices';

interface Props<Id> {
  value: Id;
  onChange: (id: Id) => void;
  disabled?: boolean;
}

export type RideType = 'SHARED' | 'PRIVATE';

const TYPES: RideChoice<RideType>[] = [
  {
    id: 'SHARED',
    label: 'Compartido',
    icon: 'people',
    detail: 'Pagas solo los puestos que necesitas.',
  },
  {
    id: 'PRIVATE',
    label: 'Privado',
    icon: 'car-sport',
    detail: 'El vehículo completo queda reservado para ti.',
  },
];

export const RideTypeSelector = (props: Props<RideType>) => (
  <RideChoices {...props} items={TYPES} variant="mode" />
);

const COMFORTS: RideChoice<Comfort | 'ANY'>[] = [
  { id: 'AIR', label: 'Con aire', icon: 'snow-outline' },
  { id: 'NO_AIR', label: 'Sin aire', icon: 'leaf-outline' },
  { id: 'ANY', label: 'Cualquiera', icon: 'car-outline' },
];

export const RideComfortSelector = (props: Props<Comfort | 'ANY'>) => (
  <RideChoices {...props} items={COMFORTS} variant="stack" />
);
