import type { PassengerReservation } from '@/domain/reservations';
import { frequencyLabel, scheduledStatus } from '@/domain/schedule';
import type { ChipTone } from '@/passenger/kit/StatusChip';

import { priceText } from './records';

/** The texts on a reservation's card. A text that doesn't apply to it is "". */

const TONES: Partial<Record<string, ChipTone>> = {
  ACCEPTED: 'green',
  COMPLETED: 'green',
  PENDING: 'warning',
  CANCELLED: 'danger',
};

export const statusOf = ({ status }: PassengerReservation) => ({
  label: scheduledStatus[status] ?? status,
  tone: TONES[status] ?? ('teal' as const),
});

export const seriesText = (ride: PassengerReservation) =>
  ride.seriesId
    ? `${frequencyLabel[ride.frequency ?? 'ONCE']} · Viaje ${ride.occurrenceNumber} de ${ride.occurrenceCount}`
    : '';

export const factsText = ({ partySize, fare, driver, unit }: PassengerReservation) =>
  [`${partySize} puesto(s)`, priceText(fare.totalUsd), driver?.name, unit?.plate]
    .filter(Boolean)
    .join(' · ');

export const activationText = ({ autoActivate }: PassengerReservation) =>
  `${
    autoActivate
      ? 'La búsqueda comenzará automáticamente desde 10 minutos antes. Mantente atento a los avisos.'
      : 'Activa la reserva desde 15 minutos antes de la hora acordada.'
  } El conductor debe estar conectado y disponible.`;

const given = (stamp: unknown) => (stamp ? 'confirmada' : 'pendiente');

export const attendanceText = (ride: PassengerReservation) =>
  `Asistencia (desde 1 hora antes): Tú ${given(ride.passengerConfirmedAt)} · Conductor ${given(ride.driverConfirmedAt)}.`;

const PAYMENTS: Partial<Record<string, string>> = {
  KELTO_BALANCE: 'Pago: saldo KELTO · activación manual.',
  USD_CASH: 'Reserva anterior · efectivo USD.',
};

export const paymentText = ({ paymentMethod, fare }: PassengerReservation) =>
  fare.totalUsd === 0
    ? 'Viaje gratis · lo paga Kelto · activación manual.'
    : (PAYMENTS[paymentMethod] ?? '');
