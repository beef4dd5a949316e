import { newId } from '../ids';
import { percentOf } from '../ledger/money';
import { notFound, notNow } from '../refusal';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { NEW_CHARGE } from './fareCharge';
import type { Charge } from './fareCharge';

const LIFETIME_MS = 60_000;
const FEE_PERCENT = 10;

export const pendingCharge = (world: World, accountId: string): Charge | undefined =>
  world.chargesOf(accountId).find(({ status }) => status === 'PENDING');

export function raiseCharge(
  world: World,
  { accountId, unit, cents }: { accountId: string; unit: Unit; cents: number },
): Charge {
  const now = world.clock.now();
  if (pendingCharge(world, accountId)) throw notNow('Ya hay un pasaje por confirmar.');
  const charge: Charge = {
    ...NEW_CHARGE,
    id: newId('pasaje'),
    accountId,
    unitId: unit.id,
    fareCents: cents,
    feeCents: percentOf(cents, FEE_PERCENT),
    exchangeRate: world.exchangeRate,
    createdAt: now,
    expiresAt: now + LIFETIME_MS,
  };
  world.charges.add(charge);
  awaitAnswer(world, charge);
  world.raise({ type: 'fare-raised', charge });
  return charge;
}

export function confirmCharge(world: World, charge: Charge): void {
  if (charge.status === 'CONFIRMED') return;
  mustBeOpen(charge);
  const { id, accountId, unitId, fareCents, feeCents } = charge;
  const driverId = world.units.get(unitId)?.driverId;
  if (!driverId) throw notFound('No encontramos esa unidad.');
  // Check the balance for both amounts first, so that the fee can't fail after the fare has been
  // moved.
  if (world.ledger.balance(`wallet/${accountId}`) < fareCents + feeCents) {
    throw notNow('No tienes saldo suficiente.', 'INSUFFICIENT_BALANCE');
  }
  world.ledger.move(`charge/${id}`, `wallet/${accountId}`, `driver/${driverId}`, fareCents);
  world.ledger.move(`fee/${id}`, `wallet/${accountId}`, 'kelto', feeCents);
  end(world, charge, 'CONFIRMED');
}

export function rejectCharge(world: World, charge: Charge): void {
  if (charge.status === 'REJECTED') return;
  mustBeOpen(charge);
  end(world, charge, 'REJECTED');
}

function mustBeOpen({ status }: Charge): void {
  if (status === 'EXPIRED') throw notNow('La solicitud está vencida.');
  if (status === 'CONFIRMED') throw notNow('Este pasaje ya está pagado.', 'ALREADY_PAID');
  if (status !== 'PENDING') throw notNow('Ya rechazaste este pasaje.');
}

function end(world: World, charge: Charge, status: Charge['status']): void {
  world.charges.update(charge, { status, endedAt: world.clock.now() });
  world.raise({ type: 'fare-answered', charge });
}

function awaitAnswer(world: World, charge: Charge): void {
  world.clock.after(Math.max(0, charge.expiresAt - world.clock.now()), () => {
    const isOpen = charge.status === 'PENDING' && world.charges.get(charge.id) === charge;
    if (isOpen) end(world, charge, 'EXPIRED');
  });
}

export function resumeCharges(world: World): void {
  for (const charge of world.charges.all()) {
    if (charge.status === 'PENDING') awaitAnswer(world, charge);
  }
}
