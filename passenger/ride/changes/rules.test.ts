import type { RideRequest, StopChangeProposal } from '@/domain/rides';

import {
  canChangeStop,
  foundPlaces,
  itineraryNote,
  paymentPlanNote,
  shownProposal,
  surchargeNote,
} from './stopChange';
import {
  amountText,
  isArrivalAsked,
  isPaymentAsked,
  newestConfirmation,
  paymentAnswer,
} from './tripConfirmation';
import { isPreciseReading } from './useDropoffDetection';

const ride = (changes: object = {}) =>
  ({
    status: 'PICKED_UP',
    paymentMethod: 'CASH',
    paymentStatus: 'DUE',
    fareUsdCents: 250,
    paymentAmountVes: 1234.5,
    paymentExchangeRate: 36.5,
    quickTarget: { flexibleDropoff: true },
    ...changes,
  }) as RideRequest;

test.each([
  [{}, 'Bs. 1.234,50'],
  [{ paymentAmountVes: 0 }, 'Bs. 91,25'],
  [{ paymentAmountVes: 0, paymentExchangeRate: 0 }, '$2.50'],
  [{ paymentMethod: 'USD_CASH', directExtraUsdCents: 100 }, '$3.50'],
])('a fare is shown in the currency in which it is paid: %o', (changes, text) => {
  expect(amountText(ride(changes))).toBe(text);
});

test('the passenger isn’t asked to confirm an unknown fare, but is asked about the arrival', () => {
  const unknown = { fareUsdCents: undefined, directExtraUsdCents: 100 };
  const fixed = ride({ ...unknown, quickTarget: { flexibleDropoff: false } });
  expect([isPaymentAsked(ride()), isPaymentAsked(fixed)]).toEqual([true, false]);
  expect([isArrivalAsked(ride()), isArrivalAsked(fixed)]).toEqual([false, true]);
});

test('the latest answer about the payment counts, but only for the total it was given for', () => {
  const answer = (at: number, value: boolean, totalCents = 250) => ({
    payment: { at, answer: value, totalCents, method: 'CASH' as const },
  });
  const known = ride({ passengerTripConfirmation: answer(5, true) });
  const shown = (answered: ReturnType<typeof answer>) =>
    paymentAnswer(known, newestConfirmation(known, answered));
  expect([shown(answer(4, false)), shown(answer(6, false)), shown(answer(6, true, 300))]).toEqual([
    true,
    false,
    null,
  ]);
});

test.each([
  [{}, true],
  [{ paymentStatus: 'REVIEW' }, false],
  [{ paymentMethod: 'KELTO_BALANCE', paymentStatus: 'PAID' }, true],
  [{ paymentMethod: 'PAGO_MOVIL', paymentStatus: 'PENDING' }, false],
  [{ quickTarget: { flexibleDropoff: false } }, false],
])('the stop can be changed on a ride with %o: %s', (changes, expected) => {
  expect(canChangeStop(ride(changes))).toBe(expected);
});

const proposal = (id: string, status: StopChangeProposal['status'], more: object = {}) =>
  ({ id, status, extraCents: 150, ...more }) as StopChangeProposal;

test.each([
  [
    'an answer newer than the ride',
    proposal('b', 'QUOTED'),
    proposal('b', 'REQUESTED'),
    'REQUESTED',
  ],
  [
    'a cancellation newer than the ride',
    proposal('b', 'REQUESTED'),
    proposal('b', 'CANCELLED'),
    'CANCELLED',
  ],
  [
    'the driver’s answer, which came first',
    proposal('b', 'ACCEPTED'),
    proposal('b', 'REQUESTED'),
    'ACCEPTED',
  ],
  ['a new price after a refusal', proposal('a', 'REJECTED'), proposal('b', 'QUOTED'), 'QUOTED'],
  [
    'a later proposal from elsewhere',
    proposal('c', 'REQUESTED'),
    proposal('b', 'QUOTED'),
    'REQUESTED',
  ],
])('the proposal that is further along is shown: %s', (_name, known, answer, status) => {
  expect(shownProposal(known, { proposal: answer, over: 'a' })?.status).toBe(status);
});

test('surcharges are shown in the currency in which they are paid', () => {
  const plan = { kind: 'CASH_EXTRA', method: 'CASH', exchangeRate: 36.5 };
  expect(paymentPlanNote(proposal('a', 'QUOTED', { paymentPlan: plan }))).toMatch('Bs. 54.75');
  const due = { status: 'DUE', method: 'USD_CASH', cents: 150, amountVes: 5475 };
  expect(surchargeNote(proposal('a', 'ACCEPTED', { surcharge: due }))).toMatch(
    '$1.50 al conductor',
  );
  const itinerary = { plannedBranches: 1, remainingBranchSeconds: 61 };
  const others = proposal('a', 'QUOTED', { itinerary, otherPassengers: 2 });
  expect(itineraryNote(others)).toMatch('1 desvío previsto · Hasta 2 min');
});

test('of the places found for an address, at most five complete ones are offered', () => {
  const place = { lat: 9.7, lng: -63.1, formattedAddress: 'Calle 1, Maturín' };
  const answer = [
    { ...place, lat: '9.7' },
    { ...place, formattedAddress: '' },
    ...Array.from({ length: 7 }, () => place),
  ];
  const found = { lat: 9.7, lng: -63.1, label: 'Calle 1, Maturín' };
  expect(foundPlaces(answer)).toEqual([found, found, found, found, found]);
  expect(foundPlaces({ error: 'no' })).toEqual([]);
});

test.each([
  [{}, true],
  [{ accuracy: 25.1 }, false],
  [{ accuracy: undefined }, false],
  [{ speed: undefined }, false],
  [{ capturedAt: new Date(-1).toISOString() }, false],
])('a position with %o can show that the passenger has got off: %s', (changes, expected) => {
  const reading = {
    lat: 9,
    lng: -63,
    speed: 1,
    accuracy: 25,
    capturedAt: new Date(0).toISOString(),
  };
  expect(isPreciseReading({ ...reading, ...changes }, 15_000)).toBe(expected);
});
