import { displayedNumber } from '@/core/tools/rows';
import type { CorridorAccess } from '@/domain/corridors';

const distance = (meters: number) =>
  meters >= 1000 ? `${(meters / 1000).toFixed(1).replace('.', ',')} km` : `${Math.round(meters)} m`;

const known = (value: unknown): number | null => {
  const number = displayedNumber(value);
  return number !== null && number >= 0 ? number : null;
};

const minutesOf = ({ walkingMinutes }: CorridorAccess) => {
  const minutes = known(walkingMinutes);
  return minutes === null ? '' : ` · ${Math.round(minutes)} min`;
};

/** "350 m · 5 min". Null if the length of the walk is unknown. */
export function accessDistanceLabel(access?: CorridorAccess): string | null {
  const walk = known(access?.walkingDistanceMeters);
  return access && walk !== null ? distance(walk) + minutesOf(access) : null;
}

/** The same with words, or at least the distance to the trayecto in a straight line. */
export function accessDescription(access: CorridorAccess): string {
  const walk = known(access.walkingDistanceMeters);
  if (walk !== null) return `${distance(walk)} a pie${minutesOf(access)}`;
  const straight = known(access.straightDistanceMeters);
  return straight === null ? 'Distancia por confirmar' : `${distance(straight)} en línea recta`;
}
