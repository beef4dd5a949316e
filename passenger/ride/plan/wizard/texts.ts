import { plural } from '@/domain/plural';
import type { RideFare } from '@/domain/rides';
import { venezuelanNumber } from '@/domain/venezuelanNumber';

import { routeFigures } from '../../directions';
import { FREE_RIDE_COPY, preSearchPaymentCopy } from '../../payment/paymentTexts';
import { fareFigures, isKeltosTreat, isServerDemo } from '../quoteFigures';
import type { PlanState } from '../state';

/** The distance and duration by car, such as "3.5 km" and "12 min aprox.". */
export function routeTexts({ route }: Pick<PlanState, 'route'>) {
  const { meters, minutes } = routeFigures(route);
  return { km: `${(meters / 1000).toFixed(1)} km`, minutes: `${minutes} min aprox.` };
}

export const seatsText = (seats: number, word = 'puesto') => `${seats} ${word}${plural(seats)}`;

export const rateText = (rate: number) => `Tasa BCV · Bs ${venezuelanNumber(rate, 2)} por $1`;

/** Why today's rides cost more, or "". */
export function surchargeText({ fare }: { fare?: Partial<RideFare> }, end: string) {
  const percent = Number(fare?.timeSurchargePercent ?? 0);
  if (!(percent > 0)) return '';
  const name = fare?.timeSurchargeKind === 'HOLIDAY' ? 'Tarifa de feriado' : 'Tarifa nocturna';
  return `${name} +${percent}% · ${end}`;
}

/** Says what happens to the passenger's money when the request is sent. */
export function paymentNote(state: PlanState, demoText: string): string {
  const { demo, paymentMethod } = state;
  if (!isServerDemo(state)) {
    return isKeltosTreat(paymentMethod, state)
      ? FREE_RIDE_COPY
      : preSearchPaymentCopy(paymentMethod, fareFigures(state).total);
  }
  const isShown = demo?.presentation && demo.scope === 'INDIVIDUAL';
  return isShown ? 'Sin cobro en esta sesión.' : demoText;
}
