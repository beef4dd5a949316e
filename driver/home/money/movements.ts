/*
 * Decides how a movement is titled, filtered and counted, and how its payment method is named.
 * Titles come from the description, with the commission cut out by patterns; filters go by the
 * collection channel, which not every movement has.
 */
import type { PaymentMethod } from '@/domain/tripPayment';

import { isSettlement, type Movement } from './finance';

const EARNINGS = ['FARE_EARNING', 'SHARED_RIDE_EARNING', 'KELTO_RIDE_EARNING'];

/**
 * The hyphen must stay last in the brackets, where it is a plain character and not a range.
 */
const SEPARATOR = '[·|–—-]';
const COMMISSION = 'comisi[oó]n\\s*\\d+(?:[.,]\\d+)?%';
/**
 * This pattern runs before the bare one, so the separator goes with the commission: 'Ajuste -
 * Comisión 12,5% semanal' becomes 'Ajuste semanal', not 'Ajuste - semanal'.
 */
const SEPARATED_COMMISSION = new RegExp(`\\s*${SEPARATOR}\\s*${COMMISSION}`, 'gi');
/**
 * Cutting from the middle leaves two spaces, as in 'Bono  extra', which is why
 * movementDisplayTitle then joins repeated spaces.
 */
const BARE_COMMISSION = new RegExp(`\\b${COMMISSION}`, 'gi');
const LAST_SEPARATOR = new RegExp(`${SEPARATOR}\\s*$`);

/** The title of a movement without the commission, which is shown in the details. */
export function movementDisplayTitle(
  movement: { type?: string; description?: string } | null | undefined,
): string {
  if (EARNINGS.includes(String(movement?.type ?? '').toUpperCase())) return 'Ganancia por viaje';
  const title = (movement?.description || 'Movimiento')
    .trim()
    .replace(SEPARATED_COMMISSION, '')
    .replace(BARE_COMMISSION, '')
    .replace(/\s{2,}/g, ' ')
    .replace(LAST_SEPARATOR, '')
    .trim();
  // A description such as 'Comisión 20%' is empty by now, so the default is needed a second time.
  return title || 'Movimiento';
}

export const FILTERS = { ALL: 'Todos', DRIVER: 'Directos', PLATFORM: 'KELTO', OTHER: 'Ajustes' };
export type MovementFilter = keyof typeof FILTERS;

/**
 * The kinds of movement differ in their fields, so the field is looked for before it is read.
 */
const channelOf = (movement: Movement) =>
  'collectionChannel' in movement ? movement.collectionChannel : undefined;

export const isDirect = (movement: Movement) => channelOf(movement) === 'DRIVER';

export function fitsFilter(movement: Movement, filter: MovementFilter): boolean {
  const channel = channelOf(movement);
  if (filter === 'ALL') return true;
  // OTHER takes movements with no channel or an unknown one, so each movement fits exactly one
  // filter besides ALL.
  return filter === 'OTHER' ? channel !== 'DRIVER' && channel !== 'PLATFORM' : channel === filter;
}

/** How much the movement changes the driver's balance with Kelto. */
export const accountImpact = (movement: Movement) =>
  isSettlement(movement) ? movement.walletImpactUsd : movement.amountUsd;

// Finance calls the passenger's balance WALLET; rides call it KELTO_BALANCE.
const METHODS: Record<PaymentMethod | 'WALLET', string> = {
  CASH: 'Efectivo',
  USD_CASH: 'Efectivo USD',
  WALLET: 'Saldo KELTO',
  KELTO_BALANCE: 'Saldo KELTO',
  PAGO_MOVIL: 'Pago Móvil',
  USDT: 'USDT',
};
/**
 * A method without a label here is shown by its own code.
 */
export const paidWith = (method: string) => METHODS[method as keyof typeof METHODS] ?? method;
