import { read } from '@/core/api/read';
import type { Trayecto as SentTrayecto } from '@/domain/corridors';

import { polylineDistanceKm } from './lines';

/** An authorised route as the driver's screens show it. */
export interface Trayecto extends Omit<SentTrayecto, 'distanceKm'> {
  /** The service's figure, or else the length of the line. Null if neither is known. */
  approximateDistanceKm: number | null;
}

export async function loadTrayectosOperativos(): Promise<Trayecto[]> {
  type Row = Partial<SentTrayecto>;
  const answer = await read<Row[] | { routes?: Row[] } | null>('/driver/trayectos');
  const rows = Array.isArray(answer) ? answer : answer?.routes;
  return (Array.isArray(rows) ? rows : [])
    .map((row) => ({
      id: String(row.id ?? ''),
      code: row.code ?? '',
      name: row.name ?? '',
      origin: row.origin ?? '',
      destination: row.destination ?? '',
      color: row.color ?? '',
      polyline: row.polyline ?? '',
      approximateDistanceKm: row.distanceKm ?? polylineDistanceKm(row.polyline),
    }))
    .filter(({ id, destination }) => id && destination);
}

export function trayectoLabel(trayecto: Partial<Trayecto> | null | undefined): string {
  if (!trayecto) return 'Trayecto por elegir';
  const { code, name, origin, destination } = trayecto;
  const places = [origin, destination].filter(Boolean).join(' → ') || name || 'Trayecto';
  return code ? `${code} · ${places}` : places;
}

const BETWEEN_ENDS = /\s+[→–—-]\s+/;
const PLUS_CODE = /[a-z\d]{3,}\+[a-z\d]/i;

/**
 * The origin and destination as the trayecto's name has them, if it consists of exactly two places.
 * Otherwise, they come from the trayecto's own fields.
 */
export function trayectoDisplayEndpoints(trayecto: Partial<Trayecto> | null | undefined) {
  const parts = (trayecto?.name ?? '').trim().split(BETWEEN_ENDS);
  const isPlace = (part: string) => part.length >= 2 && part.length <= 55 && !PLUS_CODE.test(part);
  const [origin = '', destination = ''] = parts;
  if (parts.length === 2 && parts.every(isPlace)) return { origin, destination };
  return {
    origin: trayecto?.origin || 'Origen',
    destination: trayecto?.destination || 'Destino',
  };
}
