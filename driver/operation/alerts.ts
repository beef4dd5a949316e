import type { DriverAlertData } from '@/core/push/driverPush';
import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import type { JourneyCandidate } from '@/domain/journeys';
import { offerDropoff } from '@/driver/dispatch/offerLabels';
import { areNews } from '@/driver/dispatch/offerNews';

import type { ActionTools } from './actionTools';
import { isOffRoute } from './gate';
import { type OperationState } from './state';

/** Notifies the driver of what can't wait until they look at the screen. */
export function followAlerts({ store, services, get, unitId }: ActionTools): () => void {
  let gpsWasTold = false;

  /** Tapping the notification opens this unit's operation screen. */
  const alert = (title: string, body: string, data: DriverAlertData) =>
    void services.alert(title, body, { ...data, unitId }).catch(() => undefined);

  const stops = [
    follow(store, offersKey, (key) => {
      const { candidates } = get();
      if (!key || !areNews(candidates.map(({ requestId }) => requestId))) return;
      haptics.success();
      alert(...newOffers(get()));
    }),
    follow(store, hasLostGps, (isLost) => {
      if (!isLost || gpsWasTold) return;
      gpsWasTold = true;
      alert(
        'GPS sin señal',
        'Revisa la ubicación del teléfono para que los pasajeros puedan verte.',
        { type: 'GPS_WEAK' },
      );
    }),
    follow(store, isOffRoute, (isOff) => {
      if (!isOff) return;
      alert('Posible desvío del trayecto', 'Parece que estás fuera de tu trayecto autorizado.', {
        type: 'ROUTE_DEVIATION',
      });
    }),
  ];
  return () => stops.forEach((stop) => stop());
}

const offersKey = ({ candidates }: OperationState) =>
  candidates.map(({ requestId }) => requestId).join(':');

/** A unit on a break may send no positions. That doesn't count as a lost signal. */
const hasLostGps = ({ operation }: OperationState) =>
  operation?.unit.status === 'ACTIVE' &&
  Boolean(operation.gps) &&
  !operation.gps.healthy &&
  !operation.gps.weak;

function newOffers({
  candidates,
  autopilot,
  bundle,
}: OperationState): [string, string, DriverAlertData] {
  const [first] = candidates as readonly [JourneyCandidate];
  const way = `${first.pickup.label} → ${offerDropoff(first)}`;
  if (!autopilot) {
    const title = first.directedRequest
      ? 'Un pasajero te ha elegido'
      : 'Nueva solicitud compatible';
    return [title, way, { type: 'KELTO_CANDIDATE' }];
  }
  const type = 'KELTO_BUNDLE';
  if (!bundle) return ['Autopiloto: pasajero recomendado', way, { type }];
  const { passengerCount, recommendedSeats, seatsAvailable, totalDetourMinutes } = bundle;
  return [
    `Autopiloto: ${passengerCount} pasajeros recomendados`,
    `${recommendedSeats}/${seatsAvailable} puestos · +${totalDetourMinutes} min estimados`,
    { type, batchId: bundle.batchId ?? undefined },
  ];
}
