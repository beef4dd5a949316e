import type { QuickTarget, StopNotice } from './rides';

type Notice = Pick<StopNotice, 'status'> & Partial<StopNotice>;

export const activeStopNotice = <Any extends Pick<StopNotice, 'status'>>(
  notice: Any | null | undefined,
): notice is Any => notice?.status === 'REQUESTED' || notice?.status === 'ACKNOWLEDGED';

/**
 * Sorts passengers' requests to get off: "next safe stop" first, then marked points in driving
 * order.
 */
export function stopNoticeOrder(a: Notice, b: Notice): number {
  const byPlace = placeOf(a) - placeOf(b);
  return byPlace || (a.requestedAt ?? 0) - (b.requestedAt ?? 0) || 0;
}

const placeOf = ({ mode, point }: Notice) => (mode === 'NEXT' ? -1 : (point?.along ?? Infinity));

/** What the driver reads about a passenger who may get off anywhere. */
export function dropoffSignalLabel(
  signals: Partial<QuickTarget['dropoffVerification']> | null | undefined,
): string {
  if (signals?.reportedAt) return 'El pasajero avisó que bajó';
  if (signals?.suggestedAt) return 'Posible bajada detectada por GPS';
  return 'Parada libre dentro del trayecto';
}
