import { read } from '@/core/api/read';
import type { UnitOperation } from '@/domain/journeys';
import { unitPath } from '@/driver/journey/unitPath';

/** The live figures of one unit's journey. What the service leaves out is taken from the unit. */
export interface JourneyLiveStats extends Omit<LiveFigures, 'status' | 'updatedAt'> {
  status: string;
  updatedAt?: string;
}

type LiveFigures = UnitOperation['keltoLive'];

export async function getKeltoJourneyLiveStats(unitId: string): Promise<JourneyLiveStats> {
  const operation = await read<Partial<UnitOperation> | null>(unitPath(unitId, 'operation'));
  const live: Partial<UnitOperation['keltoLive']> = operation?.keltoLive ?? {};
  const unit: Partial<UnitOperation['unit']> = operation?.unit ?? {};
  return {
    active: Boolean(live.active),
    status: live.status ?? 'OFFLINE',
    journeyId: live.journeyId ?? null,
    routeId: live.routeId ?? unit.routeId ?? null,
    routeCode: live.routeCode ?? unit.routeCode ?? null,
    corridorId: live.corridorId ?? null,
    compatibleRequests: atLeast(0, live.compatibleRequests),
    compatibleSeats: atLeast(0, live.compatibleSeats),
    reservedForThisJourney: atLeast(0, live.reservedForThisJourney),
    // 0 free seats is an answer, but a capacity of 0 means that it is missing.
    seatsAvailable: atLeast(0, live.seatsAvailable ?? unit.capacity),
    seatCapacity: atLeast(1, live.seatCapacity || unit.capacity),
    occupiedSeats: atLeast(0, live.occupiedSeats || unit.occupancy),
    manualFull: Boolean(live.manualFull),
    updatedAt: live.updatedAt ?? operation?.updatedAt,
  };
}

const atLeast = (least: number, value: unknown) => Math.max(least, Number(value ?? 0) || 0);
