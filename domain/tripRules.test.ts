import type { StopNotice } from './rides';
import { activeStopNotice, dropoffSignalLabel, stopNoticeOrder } from './stopNotices';
import { passengerPaymentClaim } from './tripPayment';
import { venezuelanNumber } from './venezuelanNumber';

test.each([
  [73, '73,00'],
  [1234.5, '1.234,50'],
  [1234567.891, '1.234.567,89'],
  [999.996, '1.000,00'],
  [-0.001, '0,00'],
  [-1234, '-1.234,00'],
])('%s is written as %s', (value, text) => {
  expect(venezuelanNumber(value, 2)).toBe(text);
});

test('an answer about the payment counts only for the method and the total that it was given for', () => {
  const ride = {
    paymentMethod: 'CASH',
    paymentStatus: 'DUE',
    fareUsdCents: 150,
    directExtraUsdCents: 50,
    passengerTripConfirmation: {
      payment: { method: 'CASH', totalCents: 200, answer: true, at: 0 },
    },
  } as const;
  expect(passengerPaymentClaim(ride)).toBe('El pasajero indica que pagó · verifica el dinero');
  expect(passengerPaymentClaim({ ...ride, directExtraUsdCents: 80 })).toBe('');
  expect(passengerPaymentClaim({ ...ride, paymentMethod: 'USD_CASH' })).toBe('');
  expect(passengerPaymentClaim({ ...ride, paymentStatus: 'PAID' })).toBe('');
});

test('requests to get off are in the order in which the unit reaches them', () => {
  const notice = (id: string, more: Partial<StopNotice>): StopNotice => ({
    id,
    status: 'REQUESTED',
    mode: 'POINT',
    requestedAt: 0,
    ...more,
  });
  const at = (along: number) => ({ point: { lat: 0, lng: 0, along } });
  const notices = [
    notice('far', at(800)),
    notice('later', { mode: 'NEXT', requestedAt: 5 }),
    notice('next', { mode: 'NEXT', requestedAt: 2 }),
    notice('near', at(300)),
  ];
  expect(notices.sort(stopNoticeOrder).map(({ id }) => id)).toEqual([
    'next',
    'later',
    'near',
    'far',
  ]);
  expect(activeStopNotice(notice('', { status: 'CONTINUES' }))).toBe(false);
  expect(activeStopNotice(null)).toBe(false);
});

test('what the passenger says about getting off comes before what the position suggests', () => {
  const both = { reportedAt: '2026-01-05T10:00:00Z', suggestedAt: '2026-01-05T09:59:00Z' };
  expect(dropoffSignalLabel(both)).toBe('El pasajero avisó que bajó');
  expect(dropoffSignalLabel({ ...both, reportedAt: null })).toBe(
    'Posible bajada detectada por GPS',
  );
  expect(dropoffSignalLabel(undefined)).toBe('Parada libre dentro del trayecto');
});
