import type { WorkZone } from '@/driver/journey/workZones';

import { authorizedZones, trayectoDirectionChoices } from './directions';
import type { Trayecto } from './trayectos';

/** Calculates which trayecto needs another unit most, and whether the chosen one may be driven. */

export interface DirectionDemand {
  /** Whether the service has measured the demand; if not, the figures say nothing. */
  known: boolean;
  waitingSeats: number;
  interestSeats: number;
  total: number;
  /** Seats that nobody offers yet. */
  deficit: number;
  vehiclesNeeded: number;
  priorityScore: number;
}

export type CoverageStatus =
  | 'CRITICAL'
  | 'NEEDED'
  | 'BALANCED'
  | 'SATURATED'
  | 'NO_DEMAND'
  | 'UNKNOWN';

export interface CoverageRow {
  trayecto: Trayecto;
  /** Its most urgent direction. */
  zone: WorkZone | null;
  activeVehicles: number;
  waitingSeats: number;
  requestCount: number;
  interestRequests: number;
  interestSeats: number;
  deficit: number;
  vehiclesNeeded: number;
  coverageGap: number;
  priorityScore: number;
  score: number;
  status: CoverageStatus;
  label: string;
  demandKnown: boolean;
}

export interface SelectionPolicy {
  allowed: boolean;
  chosen: CoverageRow | null;
  recommended: CoverageRow | null;
  ranking: CoverageRow[];
  uncovered: CoverageRow[];
}

const count = (value: unknown) =>
  Number.isFinite(value) ? Math.max(0, Math.trunc(Number(value))) : 0;
const isMeasured = (value: unknown) => Number.isFinite(value) && Number(value) >= 0;

const USUAL_CAPACITY = 4;
const SCORE_OF_A_SEAT = 50;

export function directionDemand(zone: WorkZone | null | undefined): DirectionDemand {
  const known = Boolean(
    zone?.remote &&
    zone.enabled &&
    [zone.waitingSeats, zone.interestSeats, zone.availableSeatsNeeded].every(isMeasured),
  );
  const waitingSeats = count(zone?.waitingSeats);
  const interestSeats = count(zone?.interestSeats);
  const total = waitingSeats + interestSeats;
  const deficit = known ? Math.min(total, count(zone?.availableSeatsNeeded)) : 0;
  const capacity = Math.max(1, count(zone?.averageVehicleCapacity) || USUAL_CAPACITY);
  return {
    known,
    waitingSeats,
    interestSeats,
    total,
    deficit,
    vehiclesNeeded: deficit && (count(zone?.vehiclesNeeded) || Math.ceil(deficit / capacity)),
    priorityScore: deficit && (count(zone?.priorityScore) || deficit * SCORE_OF_A_SEAT),
  };
}

export function rankTrayectosByCoverage(
  trayectos: readonly Trayecto[],
  zones: readonly WorkZone[],
): CoverageRow[] {
  return trayectos
    .map((trayecto) => coverageOf(trayecto, zones))
    .sort(
      (a, b) =>
        b.score - a.score ||
        b.deficit - a.deficit ||
        compareTexts(a.trayecto.code, b.trayecto.code),
    );
}

const compareTexts = (a: string, b: string) => (a < b ? -1 : Number(a > b));

function coverageOf(trayecto: Trayecto, zones: readonly WorkZone[]): CoverageRow {
  const own = authorizedZones(trayecto, zones).filter(({ enabled }) => enabled);
  const directions = trayectoDirectionChoices(trayecto, zones).map(({ zone }) => zone);
  const demands = directions.every((zone) => zone?.enabled) ? directions.map(directionDemand) : [];

  const sum = <Row>(rows: readonly Row[], field: keyof Row) =>
    rows.reduce((total, row) => total + count(row[field]), 0);
  const figures = {
    activeVehicles: sum(own, 'activeVehicles'),
    waitingSeats: sum(own, 'waitingSeats'),
    requestCount: sum(own, 'requestCount'),
    interestRequests: sum(own, 'interestRequests'),
    interestSeats: sum(own, 'interestSeats'),
    deficit: sum(demands, 'deficit'),
    vehiclesNeeded: sum(demands, 'vehiclesNeeded'),
    priorityScore: sum(demands, 'priorityScore'),
    demandKnown: demands.length === 2 && demands.every(({ known }) => known),
  };
  const status = statusOf(figures, own);
  return {
    ...figures,
    trayecto,
    zone: mostUrgent(own),
    coverageGap: figures.vehiclesNeeded,
    score: figures.deficit > 0 ? 1000 + figures.priorityScore : 0,
    status,
    label:
      figures.vehiclesNeeded > 0
        ? `Faltan ${figures.vehiclesNeeded} · ${figures.deficit} puestos`
        : LABELS[status],
  };
}

const LABELS: Record<CoverageStatus, string> = {
  CRITICAL: '',
  NEEDED: '',
  UNKNOWN: 'Demanda por verificar',
  NO_DEMAND: 'Sin demanda',
  SATURATED: 'Oferta adicional',
  BALANCED: 'Demanda cubierta',
};

function statusOf(
  {
    vehiclesNeeded,
    demandKnown,
    waitingSeats,
    interestSeats,
    deficit,
  }: Pick<
    CoverageRow,
    'vehiclesNeeded' | 'demandKnown' | 'waitingSeats' | 'interestSeats' | 'deficit'
  >,
  own: readonly WorkZone[],
): CoverageStatus {
  if (vehiclesNeeded >= 2) return 'CRITICAL';
  if (vehiclesNeeded === 1) return 'NEEDED';
  if (!demandKnown) return 'UNKNOWN';
  const demand = waitingSeats + interestSeats;
  if (demand === 0) return 'NO_DEMAND';
  const offer = own.reduce((total, { availableSeats }) => total + count(availableSeats), 0);
  const isOfferKnown = own.every(({ availableSeats }) => isMeasured(availableSeats));
  return deficit === 0 && isOfferKnown && offer > demand ? 'SATURATED' : 'BALANCED';
}

function mostUrgent(zones: readonly WorkZone[]): WorkZone | null {
  const ranked = zones
    .map((zone) => ({ zone, ...directionDemand(zone) }))
    .sort(
      (a, b) =>
        b.priorityScore - a.priorityScore ||
        b.deficit - a.deficit ||
        compareTexts(a.zone.id, b.zone.id),
    );
  return ranked[0]?.zone ?? null;
}

/**
 * The demand is only a recommendation. A trayecto may be driven if both its directions are
 * authorised.
 */
export function trayectoSelectionPolicy(
  chosen: Pick<Trayecto, 'id'> | null | undefined,
  trayectos: readonly Trayecto[],
  zones: readonly WorkZone[],
): SelectionPolicy {
  const ranking = rankTrayectosByCoverage(trayectos, zones);
  const row = ranking.find(({ trayecto }) => trayecto.id === chosen?.id) ?? null;
  const uncovered = ranking.filter(({ coverageGap }) => coverageGap > 0);
  const isAuthorized = (direction: WorkZone['authorizedDirection']) =>
    authorizedZones(row?.trayecto, zones, direction).length > 0;
  return {
    allowed: row !== null && isAuthorized('OUTBOUND') && isAuthorized('RETURN'),
    chosen: row,
    recommended: uncovered[0] ?? null,
    ranking,
    uncovered,
  };
}
