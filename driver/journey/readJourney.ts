import type { WorkZone } from '@/domain/corridors';
import type {
  JourneyPassenger,
  JourneyStop,
  KeltoJourney,
  NavigationPlan,
} from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';
import type { QuickTarget, RideRequest } from '@/domain/rides';
import { finite } from '@/driver/kit/finite';
import { placeLabel } from '@/driver/kit/placeLabel';

import { activePassenger } from './passengers';
import { nextPhysicalKeltoStop } from './stopRules';

/**
 * Converts a unit's journey for the driver's screens. It brings together what the service spreads
 * over passengers, requests and stops, and gives missing fields the value that they stand for.
 */

export interface OperationPassenger extends Partial<RidePayment> {
  id: string;
  /** Empty if the service sends none. The driver can't do anything with this passenger then. */
  requestId: string;
  passengerName: string;
  passengerAvatarUrl: string | null;
  passengerPhone?: string;
  seats: number;
  /** How many people come. A private ride has all seats, even for one person. */
  riders: number;
  pickupLabel: string;
  dropoffLabel: string;
  flexibleDropoff: boolean;
  dropoffVerification?: QuickTarget['dropoffVerification'];
  stopRequest?: QuickTarget['stopRequest'];
  stopChange?: QuickTarget['stopChange'];
  passengerTripConfirmation?: RideRequest['passengerTripConfirmation'];
  paymentPickupStop?: JourneyStop;
  status?: JourneyPassenger['status'];
  paymentMethod: RidePayment['paymentMethod'];
}

export interface OperationStop extends Partial<RidePayment> {
  id: string;
  requestId?: string;
  stopChange?: QuickTarget['stopChange'];
  type: JourneyStop['type'];
  status: JourneyStop['status'];
  flexibleDropoff: boolean;
  label: string;
  passengerName: string;
  /** How many people get on or off. */
  riders: number;
  passengerPhone?: string;
  lat: number;
  lng: number;
  arrivedAt: string | null;
  waitEndsAt?: string;
  agreedAt?: string;
  sequence: number;
  etaMinutes?: number;
  distanceMeters?: number;
}

export interface OperationJourney {
  id: string;
  status: KeltoJourney['status'];
  workZone?: WorkZone;
  corridorId?: string;
  availableSeats: number;
  rawSeatsAvailable: number;
  reservedSeats: number;
  occupiedSeats: number;
  physicalSeatsFree: number;
  manualFull: boolean;
  capacityState?: KeltoJourney['capacityState'];
  seatCapacity: number;
  passengers: OperationPassenger[];
  stops: OperationStop[];
  plannedSegments: KeltoJourney['plannedSegments'];
  routePolyline: string | null;
  officialRoutePolyline: string | null;
  navigationPlan: NavigationPlan | null;
  routeDistanceMeters: number | null;
  routeDurationSeconds: number | null;
  routeSource?: KeltoJourney['routeSource'];
  routeVersion: number;
  autoDirectionEnabled: boolean;
  completedLaps: number;
  completedLegs: number;
  nextStop: OperationStop | null;
}

type SentPassenger = Omit<Partial<JourneyPassenger>, 'request'> & {
  request?: Omit<Partial<JourneyPassenger['request']>, 'passenger' | 'quickTarget'> & {
    passenger?: {
      name?: string;
      phone?: string;
      clientProfile?: { avatarUrl?: string | null } | null;
      driverProfile?: { avatarUrl?: string | null } | null;
    };
    quickTarget?: Partial<JourneyPassenger['request']['quickTarget']> | null;
  };
};

export type SentJourney = Omit<Partial<KeltoJourney>, 'id' | 'status' | 'passengers' | 'stops'> &
  Pick<KeltoJourney, 'id' | 'status'> & {
    passengers?: SentPassenger[];
    stops?: Partial<JourneyStop>[];
  };

export function readJourney(sent: SentJourney): OperationJourney {
  const passengers = tellApart(listOf(sent.passengers).map(readPassenger));
  const stops = listOf(sent.stops).map((stop) => readStop(stop, passengers));
  const reserved = seatsOf(passengers, 'ASSIGNED');
  const occupied = seatsOf(passengers, 'BOARDED');
  const { seatCapacity = 0, seatsAvailable } = sent;
  return {
    id: sent.id,
    status: sent.status,
    workZone: sent.targetZone ?? undefined,
    corridorId: sent.corridorId ?? sent.corridor?.id,
    availableSeats: seatsAvailable ?? 0,
    rawSeatsAvailable: sent.rawSeatsAvailable ?? seatsAvailable ?? 0,
    reservedSeats: sent.reservedSeats ?? reserved,
    occupiedSeats: sent.occupiedSeats ?? occupied,
    physicalSeatsFree: sent.physicalSeatsFree ?? Math.max(0, seatCapacity - occupied),
    manualFull: Boolean(sent.manualFull),
    capacityState: sent.capacityState || undefined,
    seatCapacity,
    passengers,
    stops,
    plannedSegments: listOf(sent.plannedSegments),
    routePolyline: sent.routePolyline ?? null,
    officialRoutePolyline: sent.officialRoutePolyline ?? null,
    navigationPlan: sent.navigationPlan ?? null,
    routeDistanceMeters: finite(sent.routeDistanceMeters) ?? null,
    routeDurationSeconds: finite(sent.routeDurationSeconds) ?? null,
    routeSource: sent.routeSource || undefined,
    routeVersion: Number(sent.routeVersion ?? 0),
    autoDirectionEnabled: sent.autoDirectionEnabled === true,
    completedLaps: Math.max(0, Number(sent.completedLaps ?? 0)),
    completedLegs: Math.max(0, Number(sent.completedLegs ?? 0)),
    nextStop: nextPhysicalKeltoStop(stops),
  };
}

function readPassenger(sent: SentPassenger): OperationPassenger {
  const { request = {} } = sent;
  const { passenger, quickTarget } = request;
  return {
    id: String(sent.id),
    requestId: String(sent.requestId ?? request.id ?? ''),
    passengerName: sent.passengerName ?? passenger?.name ?? 'Pasajero',
    passengerAvatarUrl:
      passenger?.clientProfile?.avatarUrl ?? passenger?.driverProfile?.avatarUrl ?? null,
    passengerPhone: (sent.passengerPhone ?? passenger?.phone ?? '').trim() || undefined,
    seats: Number(sent.seats ?? request.partySize ?? 1),
    riders: Number(request.partySize ?? 1),
    pickupLabel: placeLabel(request.originLabel, 'Lugar de recogida'),
    dropoffLabel: placeLabel(request.destinationLabel, 'Bajada sobre el recorrido'),
    flexibleDropoff: quickTarget?.flexibleDropoff === true,
    dropoffVerification: quickTarget?.dropoffVerification,
    stopRequest: quickTarget?.stopRequest,
    stopChange: quickTarget?.stopChange,
    passengerTripConfirmation: request.passengerTripConfirmation,
    paymentPickupStop: sent.paymentPickupStop,
    status: sent.status ?? (request.status as JourneyPassenger['status'] | undefined),
    fareUsdCents: Number(request.fareUsdCents ?? 0),
    directExtraUsdCents: Number(request.directExtraUsdCents ?? 0),
    paymentMethod: request.paymentMethod ?? 'CASH',
    paymentStatus: request.paymentStatus ?? undefined,
    paymentConfirmedAt: request.paymentConfirmedAt ?? null,
    paymentExchangeRate: finite(request.paymentExchangeRate),
    paymentAmountVes: finite(request.paymentAmountVes),
  };
}

/**
 * Tells passengers with the same name apart, by the end of their phone number or by where they get
 * off.
 */
function tellApart(passengers: OperationPassenger[]): OperationPassenger[] {
  const nameOf = ({ passengerName }: OperationPassenger) => passengerName.trim().toLowerCase();
  const names = passengers.filter(activePassenger).map(nameOf);
  return passengers.map((passenger) => {
    const { passengerName, passengerPhone, dropoffLabel } = passenger;
    const isShared = names.filter((name) => name === nameOf(passenger)).length > 1;
    if (!isShared || !activePassenger(passenger)) return passenger;
    const sign = passengerPhone ? `tel.\u00a0${passengerPhone.slice(-4)}` : dropoffLabel;
    return { ...passenger, passengerName: `${passengerName} (${sign})` };
  });
}

function readStop(
  sent: Partial<JourneyStop>,
  passengers: readonly OperationPassenger[],
): OperationStop {
  const { type = 'DROPOFF' } = sent;
  const requestId = sent.requestId ? String(sent.requestId) : undefined;
  const passenger = passengers.find((each) => requestId && each.requestId === requestId);
  return {
    ...(passenger && paymentOf(passenger)),
    id: String(sent.id),
    requestId,
    type,
    status: sent.status as JourneyStop['status'],
    // Take this from the request, not from the stop. A stop that is wrongly treated as a place to
    // drive to would hide the real next one.
    flexibleDropoff: type === 'DROPOFF' && passenger?.flexibleDropoff === true,
    label: placeLabel(
      sent.label,
      type === 'PICKUP' ? 'Lugar de recogida Kelto' : 'Bajada del pasajero',
    ),
    passengerName: passenger?.passengerName ?? 'Pasajero',
    riders: passenger?.riders ?? 1,
    passengerPhone: passenger?.passengerPhone,
    lat: Number(sent.lat),
    lng: Number(sent.lng),
    etaMinutes: finite(sent.etaMinutes),
    distanceMeters: finite(sent.distanceMeters),
    arrivedAt: sent.arrivedAt ?? null,
    waitEndsAt: sent.waitEndsAt,
    agreedAt: sent.agreedAt,
    sequence: Number(sent.sequence ?? 0),
  };
}

const paymentOf = (passenger: OperationPassenger) => ({
  stopChange: passenger.stopChange,
  fareUsdCents: passenger.fareUsdCents,
  directExtraUsdCents: passenger.directExtraUsdCents,
  paymentMethod: passenger.paymentMethod,
  paymentStatus: passenger.paymentStatus,
  paymentConfirmedAt: passenger.paymentConfirmedAt,
  paymentExchangeRate: passenger.paymentExchangeRate,
  paymentAmountVes: passenger.paymentAmountVes,
});

const seatsOf = (passengers: readonly OperationPassenger[], status: JourneyPassenger['status']) =>
  passengers
    .filter((passenger) => activePassenger(passenger) && passenger.status === status)
    .reduce((sum, { seats }) => sum + (seats || 1), 0);

const listOf = <Item>(list: Item[] | null | undefined): Item[] => (Array.isArray(list) ? list : []);
