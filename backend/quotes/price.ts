import type { RideFare } from '@/domain/rides';
import { seatCents } from '@/domain/tripPayment';

import { percentOf, usd, ves } from '../ledger/money';
import type { RideWishes } from '../rides/ride';
import type { Settings } from '../settings';
import { WHOLE_VEHICLE_SEATS } from './plan';
import type { Plan } from './plan';
import type { QuoteRequest } from './quoteRequest';

const SURCHARGE_PERCENT = 10;

/** The same price for the ride's record and for the passenger's screen. */
export interface Price {
  ride: Pick<RideWishes, 'fareUsdCents' | 'extraUsdCents' | 'exchangeRate' | 'timeSurcharge'>;
  fare: RideFare;
}

/**
 * Calculates the price from the seats and the vehicle's detours. It doesn't depend on the hour, since
 * it could then change before the booking. `kind` is a surcharge on all of today's rides.
 */
export function priceOf(
  { corridor, isFetched, toPickup, isBrought, toDropoff }: Plan,
  { comfortPreference, exclusiveRide, partySize }: QuoteRequest,
  { exchangeRate, kind }: { exchangeRate: number; kind: Settings['timeSurcharge'] },
): Price {
  const perSeat = seatCents(corridor.direction.trayecto.fareUsdCents, comfortPreference);
  const baseCents = perSeat * (exclusiveRide ? WHOLE_VEHICLE_SEATS : partySize);
  const percent = kind ? SURCHARGE_PERCENT : 0;
  const corridorCents = baseCents + percentOf(baseCents, percent);
  const pickupCents = isFetched ? toPickup.cents : 0;
  const dropoffCents = isBrought && toDropoff ? toDropoff.cents : 0;
  const extraCents = pickupCents + dropoffCents;
  return {
    ride: {
      fareUsdCents: corridorCents,
      extraUsdCents: extraCents,
      exchangeRate,
      ...(kind && { timeSurcharge: { kind, percent } }),
    },
    fare: {
      totalUsd: usd(corridorCents + extraCents),
      totalVes: ves(corridorCents + extraCents, exchangeRate),
      exchangeRate,
      corridorUsd: usd(corridorCents),
      baseFarePerSeatUsd: usd(perSeat),
      pickupExtraUsd: usd(pickupCents),
      dropoffExtraUsd: usd(dropoffCents),
      directExtraUsd: usd(extraCents),
      timeSurchargePercent: percent,
      timeSurchargeKind: kind ?? null,
    },
  };
}

/**
 * The same ride on a day without a surcharge. The surcharge was rounded by less than a cent, so
 * this restores the exact fare.
 */
export function withoutSurcharge<Wishes extends Price['ride']>(wishes: Wishes): Wishes {
  const { timeSurcharge, fareUsdCents } = wishes;
  if (!timeSurcharge) return wishes;
  const plainCents = Math.round((fareUsdCents * 100) / (100 + timeSurcharge.percent));
  return { ...wishes, fareUsdCents: plainCents, timeSurcharge: undefined };
}
