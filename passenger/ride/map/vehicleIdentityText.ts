import type { MatchedJourney } from '@/domain/rides';

export type IdentifiedUnit = Partial<MatchedJourney['unit']>;

const clean = (value: unknown) => String(value ?? '').trim();

/** How to recognise a vehicle. The plate and the colour are "" if they aren't known. */
export const vehicleIdentityText = (unit?: IdentifiedUnit | null) => ({
  plate: clean(unit?.plate).toUpperCase(),
  model: [unit?.make, unit?.model].map(clean).filter(Boolean).join(' ') || 'Vehículo Kelto',
  color: clean(unit?.color),
});
