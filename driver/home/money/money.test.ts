/*
 * Checks the rules for money and levels as plain functions, without rendering a screen or calling
 * the service. Most tests are tables that pair an input with its expected result, so a new case is
 * usually one more row.
 */
import { getKeltoReputationLevel, type LevelHint } from '@/driver/kit/reputationLevels';

import { levelProgress } from './levelProgress';
import { withdrawalLabel, withdrawalTone } from './liquidations';
import { movementDisplayTitle } from './movements';
import { amountToPay } from './useDebtPayment';

// A percentage is removed only if its % follows the number directly, so '20 %' stays in the title.
// A separator left at the end goes too, and a title with nothing left becomes 'Movimiento'.
test.each([
  ['Recarga de saldo · comisión 5%', 'Recarga de saldo'],
  ['Ajuste - Comisión 12,5% semanal', 'Ajuste semanal'],
  ['Bono comisión 10% extra', 'Bono extra'],
  ['Comisión 20%', 'Movimiento'],
  ['Pago · ', 'Pago'],
  ['Ajuste comisión 20 %', 'Ajuste comisión 20 %'],
  [undefined, 'Movimiento'],
])('a movement described as %p is titled %p', (description, title) => {
  expect(movementDisplayTitle({ description })).toBe(title);
});

test('earnings from a trip always have the same title', () => {
  // The type is in lower case to show that case doesn't matter, and the description must be
  // ignored.
  const movement = { type: 'fare_earning', description: 'Ajuste' };
  expect(movementDisplayTitle(movement)).toBe('Ganancia por viaje');
});

// A recognised key wins over the percentage, whatever its case or accents. 'ORO' isn't recognised,
// so the label decides. The percentage comes last, even as a string or out of range, and with no
// hint at all the result is the first level.
test.each<[LevelHint, string]>([
  [{ key: 'Expérto' }, 'EXPERTO'],
  [{ key: 'AVANCE', percent: 10 }, 'AVANCE'],
  [{ key: 'ORO', label: 'kelto confianza ' }, 'CONFIANZA'],
  [{ percent: -2 }, 'EMBAJADOR'],
  [{ percent: 11 }, 'REFERENTE'],
  [{ percent: '14' }, 'EXPERTO'],
  [{ percent: 18.5 }, 'INICIO'],
  [{ percent: 25 }, 'INICIO'],
  [{ key: '', label: '', percent: null }, 'INICIO'],
])('%p means the level %s', (hint, key) => {
  expect(getKeltoReputationLevel(hint).key).toBe(key);
});

const earnings = { todayUsd: 0, weekUsd: 0, monthUsd: 0, lifetimeUsd: 0 };
/**
 * Without an argument, the report has no commission, as for a new driver.
 */
const progressOf = (commission?: object) =>
  levelProgress({ availableForLiquidationUsd: 0, earnings, commission });

test('the progress to the next level, for a new driver, at the top and in between', () => {
  expect(progressOf()).toMatchObject({
    name: 'Kelto Inicio',
    progress: 0,
    goal: 'Por actualizar',
    next: 'Completa viajes y mejora tu reputación para avanzar.',
  });
  expect(progressOf({ percent: 10 })).toMatchObject({ progress: 1, goal: 'Nivel máximo' });
  // No minimum is given, so it defaults to 10. The score 4.2 is expected with two decimals, as
  // 4.20.
  const nextTier = { label: 'Kelto Avance', minTrips: 500, minScore: 4.2 };
  expect(progressOf({ percent: 16, nextTier })).toMatchObject({
    progress: 0.4,
    next: 'Siguiente: Kelto Avance · 500 viajes · reputación 4.20+',
  });
});

// An empty input pays the whole debt, and a comma counts as a decimal point. '0.07' needs the
// tolerance in amountToPay, because 0.07 * 100 gives 7.000000000000001 in floating point.
test.each([
  ['', 12.5],
  [' 12,5 ', 12.5],
  ['0.07', 0.07],
  ['12.51', null],
  ['1.234', null],
  ['0', null],
  ['-1', null],
  ['todo', null],
])('for a debt of 12.50, the input %p pays %p', (typed, amount) => {
  expect(amountToPay(typed, 12.5)).toBe(amount);
});

test('every status of a liquidation has a label and a colour of six digits', () => {
  // The lower-case 'in_review' plays the part of an unknown status, and the empty text that of a
  // missing one.
  const states = ['PENDING', 'APPROVED', 'PAID', 'REJECTED', 'in_review', ''];
  const labels = ['Solicitado', 'Aprobado', 'Pagado', 'Rechazado', 'in_review', 'Pendiente'];
  expect(states.map(withdrawalLabel)).toEqual(labels);
  for (const state of states) expect(withdrawalTone(state)).toMatch(/^#[\dA-F]{6}$/i);
});
