import type { CoverageRow } from '@/driver/dispatch/trayectos/coverage';

type Row = Pick<
  CoverageRow,
  'coverageGap' | 'demandKnown' | 'waitingSeats' | 'interestSeats' | 'activeVehicles'
>;

/** Sums up the town's demand in one phrase. */
export function demandSummary(rows: readonly Row[]): string {
  const lacking = rows.filter(({ coverageGap }) => coverageGap > 0).length;
  if (lacking > 0) {
    return lacking === 1
      ? '1 trayecto necesita cobertura'
      : `${lacking} trayectos necesitan cobertura`;
  }
  if (rows.length === 0) return 'Sin trayectos disponibles';
  if (rows.some(({ demandKnown }) => !demandKnown)) return 'Demanda por verificar';
  const isQuiet = rows.every((row) => row.waitingSeats + row.interestSeats === 0);
  return isQuiet ? 'Sin demanda pendiente' : 'Demanda cubierta';
}

export function connectedText(rows: readonly Row[]): string {
  const units = rows.reduce((sum, { activeVehicles }) => sum + activeVehicles, 0);
  return units === 1 ? '1 unidad conectada' : `${units} unidades conectadas`;
}
