import type { WalletMovement } from '@/domain/money';

import { energyBatteryDescription, energyBatteryLevels } from './energyLevels';
import { format } from './formats';
import { transactionTexts } from './TransactionRow';

test.each([
  [null, [0], 'Sin Energía disponible'],
  [-3, [0], 'Sin Energía disponible'],
  [45, [45], 'Batería al 45%'],
  [100, [100], '1 batería completa'],
  [180.4, [100, 80], '1 batería completa + otra al 80%'],
  [450, [100, 100, 100, 100, 50], '4 baterías completas + otra al 50%'],
])('%p %% of Energía: %j, "%s"', (amount, levels, text) => {
  expect(energyBatteryLevels(amount)).toEqual(levels);
  expect(energyBatteryDescription(amount)).toBe(text);
});

test.each([
  [{ kind: 'REFUND', status: 'REFUNDED' }, '+$2.00 Devuelto green'],
  [{ kind: 'FARE', status: 'CONFIRMED' }, '−$2.00 Completado green'],
  [{ kind: 'FARE', status: 'EXPIRED' }, '$2.00 Vencido danger'],
  [{ kind: 'TRIP', status: 'HELD' }, '$2.00 Reservado · pendiente de abordaje warning'],
  [{ kind: 'DEPOSIT', status: 'PENDING' }, '$2.00 Pendiente warning'],
])('%j is shown as "%s"', (movement, expected) => {
  const { text, label, tone } = transactionTexts({ amountUsd: 2, ...movement } as WalletMovement);
  expect([text, label, tone].join(' ')).toBe(expected);
});

test('numbers have as many decimals as they need, up to two', () => {
  expect([1234.5, 100, 0.05, 1000.25, null].map(format)).toEqual([
    '1.234,5',
    '100',
    '0,05',
    '1.000,25',
    '0',
  ]);
});
