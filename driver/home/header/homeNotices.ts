import { serviceNow } from '@/core/api/serviceTime';
import type { DriverReservation } from '@/domain/reservations';
import { instantOf } from '@/domain/venezuelaTime';
import type { DirectionDemand } from '@/driver/dispatch/trayectos/coverage';
import type { FinanceReport } from '@/driver/home/money/finance';
import { isNumber, usdText } from '@/driver/kit/formats';

/** The notices above the driver's controls. */

export const RESERVATION_NOTICE_MINUTES = 60;

/** The driver's next accepted reservation, if it starts within the next hour. */
export function nextHomeReservation<Ride extends Partial<DriverReservation>>(
  rides: (Ride | null | undefined)[],
  now = serviceNow(),
): Ride | null {
  const until = now + RESERVATION_NOTICE_MINUTES * 60_000;
  const startOf = (ride: Ride) => instantOf(ride.scheduledAt ?? '');
  const promised = rides.filter(
    (ride): ride is Ride =>
      typeof ride?.id === 'string' &&
      ride.mine === true &&
      ride.status === 'ACCEPTED' &&
      startOf(ride) >= now &&
      startOf(ride) <= until,
  );
  return promised.sort((a, b) => startOf(a) - startOf(b))[0] ?? null;
}

export interface CreditNotice {
  /** The driver gets no new passengers until the debt is lower. */
  blocked: boolean;
  title: string;
  detail: string;
  payable: boolean;
  action: 'Pagar' | 'Ver';
}

/** `isStale` means that the last refresh failed, so the figures are older. */
export function homeCreditNotice(
  policy: FinanceReport['financialPolicy'] | null,
  amountDue?: number | null,
  isStale = false,
): CreditNotice | null {
  const { limitUsd, remainingCreditUsd: margin, suspended, receivingBlocked } = policy ?? {};
  if (!isNumber(limitUsd) || limitUsd <= 0 || !isNumber(margin)) return null;
  if (!suspended && !receivingBlocked && !policy?.warning) return null;

  const payable = isNumber(amountDue) && amountDue > 0;
  const title = suspended
    ? 'Operación suspendida por deuda'
    : receivingBlocked
      ? 'Sin margen para nuevas solicitudes'
      : 'Límite de deuda cercano';
  const detail = suspended
    ? `Deuda ${usdText(payable ? amountDue : 0)} · Límite ${usdText(limitUsd)}`
    : `Margen ${usdText(Math.max(0, margin))} de ${usdText(limitUsd)}`;
  return {
    blocked: Boolean(suspended || receivingBlocked),
    title: isStale ? `Último estado: ${title.toLowerCase()}` : title,
    detail: isStale ? 'Consulta pendiente de actualizar' : detail,
    payable,
    action: payable && !isStale ? 'Pagar' : 'Ver',
  };
}

/** The demand in the chosen direction, in a few words. */
export function homeDemandCaption(demand: DirectionDemand): string {
  const { known, waitingSeats, deficit, vehiclesNeeded, total } = demand;
  if (!known) return 'Demanda por verificar';
  if (waitingSeats > 0) {
    return `${waitingSeats} ${waitingSeats === 1 ? 'puesto solicitado' : 'puestos solicitados'}`;
  }
  if (deficit > 0)
    return `Faltan ${vehiclesNeeded} ${vehiclesNeeded === 1 ? 'unidad' : 'unidades'}`;
  return total > 0 ? 'Demanda cubierta' : 'Sin demanda';
}
