import type { JourneyStop } from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';

import { newElectronicPayments, type SeatedPassenger, seatPassengers } from './passengers';
import {
  keltoBoardingPaymentReady,
  keltoManualPaymentIssue,
  type PaymentSnapshot,
} from './paymentRules';
import { keltoPaymentAmount, keltoPaymentLabel, keltoPaymentStatusLabel } from './paymentTexts';
import { nextActiveKeltoStop, physicalKeltoStops, stopTransitionIssue } from './stopRules';

const NOW = Date.parse('2026-01-05T10:00:00Z');
const ago = (ms: number) => new Date(NOW - ms).toISOString();

describe('the next stop', () => {
  const free = { type: 'DROPOFF', flexibleDropoff: true } as const;

  test.each<[string, Partial<JourneyStop>[], string | undefined]>([
    [
      'follows the sequence',
      [{ id: 'a', sequence: 2 }, { id: 'b', sequence: 1 }, { sequence: 0 }],
      'b',
    ],
    ['follows the list if there is no sequence', [{ id: 'a' }, { id: 'b' }], 'a'],
    ['is never a closed one', [{ id: 'a', status: 'completed' as 'COMPLETED' }, { id: 'b' }], 'b'],
    [
      'is one with a place to drive to',
      [
        { id: 'a', sequence: 0, ...free },
        { id: 'b', sequence: 1 },
      ],
      'b',
    ],
    ['is a flexible drop-off only if nothing else is left', [{ id: 'a', ...free }], 'a'],
    ['doesn’t exist without stops', [], undefined],
  ])('%s', (_, stops, id) => {
    expect(nextActiveKeltoStop(stops)?.id).toBe(id);
  });

  test('a flexible drop-off isn’t a place to drive to', () => {
    expect(physicalKeltoStops([{ id: 'a', ...free }, { id: 'b' }]).map(({ id }) => id)).toEqual([
      'b',
    ]);
  });
});

describe('a stop', () => {
  const pickup = (more: Partial<JourneyStop>): Partial<JourneyStop> => ({
    id: 's',
    type: 'PICKUP',
    status: 'ARRIVED',
    ...more,
  });

  test.each<[Partial<JourneyStop>, 'ARRIVE' | 'COMPLETE' | 'NO_SHOW', string | null]>([
    [{ status: 'PENDING' }, 'ARRIVE', null],
    [{}, 'ARRIVE', 'La llegada ya se registró'],
    [{ status: 'PENDING' }, 'COMPLETE', 'Primero confirma la llegada'],
    [{ status: 'NO_SHOW' }, 'COMPLETE', 'ya se cerró'],
    [{ type: 'DROPOFF' }, 'NO_SHOW', 'Solo puedes registrar ausencia en una recogida.'],
    [{}, 'NO_SHOW', 'La hora de llegada todavía no está confirmada'],
    [{ arrivedAt: ago(119_200) }, 'NO_SHOW', 'Debes esperar 1 segundo antes'],
    [{ arrivedAt: ago(120_000) }, 'NO_SHOW', null],
    [{ arrivedAt: ago(120_000), waitEndsAt: ago(-5000) }, 'NO_SHOW', 'Debes esperar 5 segundos'],
    [{ arrivedAt: ago(-59_000) }, 'NO_SHOW', 'Debes esperar 179 segundos'],
    [{ arrivedAt: ago(-61_000) }, 'NO_SHOW', 'no está confirmada'],
  ])('with %o has this issue for the action %s: %s', (more, action, issue) => {
    const found = stopTransitionIssue(pickup(more), action, NOW);
    if (issue === null) expect(found).toBeNull();
    else expect(found).toContain(issue);
  });
});

describe('cash', () => {
  const passenger: PaymentSnapshot = {
    requestId: 'r',
    status: 'BOARDED',
    paymentMethod: 'CASH',
    paymentStatus: 'DUE',
    fareUsdCents: 150,
    paymentExchangeRate: 36.5,
  };
  const stop = { id: 's', requestId: 'r', type: 'PICKUP' } as const;

  test.each<[string, PaymentSnapshot, string | null]>([
    ['of a passenger aboard can be confirmed', {}, null],
    ['of somebody else can’t be confirmed', { requestId: 'other' }, 'cambiaron'],
    ['can’t be confirmed before boarding', { status: 'ASSIGNED' }, 'ya abordó'],
    [
      'can’t be confirmed for an electronic payment',
      { paymentMethod: 'KELTO_BALANCE' },
      'automáticamente',
    ],
    ['can’t be confirmed twice', { paymentStatus: 'PAID' }, 'No vuelvas a cobrarlo'],
    ['can’t be confirmed while the payment is held', { paymentStatus: 'HELD' }, 'retenido'],
    [
      'can’t be confirmed without a payment status',
      { paymentStatus: undefined },
      'No se puede comprobar',
    ],
    [
      'can’t be confirmed without an exchange rate',
      { paymentExchangeRate: 0 },
      'El importe o la tasa',
    ],
    [
      'can’t be confirmed if the fare isn’t a number',
      { fareUsdCents: '150' as unknown as number },
      'El importe o la tasa',
    ],
  ])('%s', (_, more, issue) => {
    const found = keltoManualPaymentIssue({ ...passenger, ...more }, stop, 'r', 's');
    if (issue === null) expect(found).toBeNull();
    else expect(found).toContain(issue);
  });
});

test.each([
  ['CASH', 'DUE', true],
  ['pago_movil', 'review', true],
  ['KELTO_BALANCE', 'HELD', true],
  ['KELTO_BALANCE', 'DUE', false],
  ['USDT', 'REVIEW', false],
  ['USDT', 'PAID', true],
])(
  'a passenger who pays with %s and has the status %s may board: %s',
  (method, status, mayBoard) => {
    expect(keltoBoardingPaymentReady(method, status)).toBe(mayBoard);
  },
);

test.each<[Partial<RidePayment> | null, string]>([
  [null, '—'],
  [{ fareUsdCents: 150, directExtraUsdCents: 50, paymentExchangeRate: 36.5 }, 'Bs. 73,00'],
  [{ paymentMethod: 'PAGO_MOVIL', fareUsdCents: 150, paymentAmountVes: 1234.5 }, 'Bs. 1.234,50'],
  [{ paymentMethod: 'CASH', fareUsdCents: 150 }, 'Bs. —'],
  [{ paymentMethod: 'USDT', fareUsd: 2.5 }, '2.50 USDT'],
  [{ paymentMethod: 'USD_CASH', fareUsdCents: 150 }, '$1.50'],
])('the amount of %o is %s', (payment, amount) => {
  expect(keltoPaymentAmount(payment)).toBe(amount);
});

test('payment codes can be in upper or lower case, and unknown ones have a text too', () => {
  expect(keltoPaymentStatusLabel('held')).toBe('Pago garantizado · No cobrar');
  expect(keltoPaymentStatusLabel(null)).toBe('Pendiente');
  expect(keltoPaymentLabel(undefined)).toBe('Efectivo');
});

test('passengers aboard get their seats first', () => {
  const coming = { status: 'ASSIGNED', seats: 2 } as const;
  const aboard = { status: 'BOARDED', seats: 3 } as const;
  expect(seatPassengers([coming, aboard], 4)).toEqual([aboard, aboard, aboard, coming]);
  expect(seatPassengers([aboard], 9)).toEqual([aboard, aboard, aboard, null, null, null]);
  expect(seatPassengers([aboard], 'x')).toEqual([]);
});

test('an electronic payment is announced only once', () => {
  const rider = (requestId: string, more: SeatedPassenger = {}): SeatedPassenger => ({
    requestId,
    status: 'BOARDED',
    paymentMethod: 'PAGO_MOVIL',
    paymentStatus: 'PAID',
    paymentConfirmedAt: ago(600_000),
    ...more,
  });
  const previous = new Map([
    ['changed', 'PENDING'],
    ['known', 'PAID'],
  ]);
  const passengers = [
    rider('changed'),
    rider('known'),
    rider('old'),
    rider('just-now', { paymentConfirmedAt: ago(10_000) }),
    rider('cash', { paymentMethod: 'CASH', paymentConfirmedAt: ago(10_000) }),
    rider('gone', { status: 'DROPPED', paymentConfirmedAt: ago(10_000) }),
  ];
  expect(
    newElectronicPayments(previous, passengers, NOW).map(({ requestId }) => requestId),
  ).toEqual(['changed', 'just-now']);
});
