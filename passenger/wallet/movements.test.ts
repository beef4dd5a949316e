import { money } from './money';
import { movementDisplay } from './movements';

test.each([
  [null, '—'],
  ['', '—'],
  ['doce', '—'],
  [0, '$0,00'],
  ['12.5', '$12,50'],
  [-1234.5, '$-1.234,50'],
])('%p dollars are shown as %s', (value, text) => {
  expect(money(value)).toBe(text);
});

test.each([
  ['a ride', { kind: 'TRIP', status: 'paid' }, '−$2,50 Pagado car-sport-outline'],
  ['a recharge', { kind: 'DEPOSIT', status: 'PAID' }, '+$2,50 Acreditada add-circle-outline'],
  ['a recharge to come', { kind: 'DEPOSIT', status: 'PENDING' }, '$2,50 Pendiente time-outline'],
  [
    'a refund that was taken back',
    { kind: 'REFUND', status: 'REFUNDED', direction: 'DEBIT' },
    '−$2,50 Devuelto return-down-back-outline',
  ],
  [
    'money on hold',
    { kind: 'OTHER', status: 'CONFIRMED', direction: 'HOLD' },
    '$2,50 Confirmado swap-horizontal-outline',
  ],
  [
    'a negative amount',
    { kind: 'DEPOSIT', status: 'PAID', amountUsd: -2.5 },
    '+$2,50 Acreditada add-circle-outline',
  ],
  ['no amount', { kind: 'TRIP', status: 'PAID', amountUsd: null }, '— Pagado car-sport-outline'],
  ['a strange state', { kind: 'FARE', status: 'NEW' }, '$2,50 Sin confirmar car-sport-outline'],
  [
    'a fare that was never taken',
    { kind: 'FARE', status: 'EXPIRED', direction: 'DEBIT' },
    '$2,50 Vencida close-circle-outline',
  ],
])('the row for %s', (_case, movement, text) => {
  const { amount, label, icon } = movementDisplay({ amountUsd: 2.5, ...movement } as never);
  expect(`${amount} ${label} ${icon}`).toBe(text);
});
