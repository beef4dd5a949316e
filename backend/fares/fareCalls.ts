import { Type } from '@sinclair/typebox';

import type { FareCharge, FareChargePreview } from '@/domain/money';

import { iso } from '../clock';
import { Id } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import { usd, ves } from '../ledger/money';
import { notFound } from '../refusal';
import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import type { Charge } from './fareCharge';
import { confirmCharge, pendingCharge, rejectCharge } from './fareCharges';

export function fareCalls(api: Api, world: World): void {
  api.get('/client/fare-charges/pending', async ({ account }) => {
    const charge = pendingCharge(world, account.id);
    if (!charge) return NOTHING;
    return { charge: chargeRecord(world, charge), preview: preview(world, charge) };
  });

  const schema = { schema: { params: Type.Object({ id: Id }) } };
  for (const [word, answer] of [
    ['confirm', confirmCharge],
    ['reject', rejectCharge],
  ] as const) {
    api.post(`/client/fare-charges/:id/${word}`, schema, async ({ account, params }) => {
      const charge = world.charges.get(params.id);
      if (charge?.accountId !== account.id) throw notFound('No encontramos ese pasaje.');
      answer(world, charge);
      return { charge: chargeRecord(world, charge) };
    });
  }
}

function preview(world: World, { accountId, fareCents, feeCents }: Charge): FareChargePreview {
  const balance = world.ledger.balance(`wallet/${accountId}`);
  const missing = Math.max(0, fareCents + feeCents - balance);
  return {
    canConfirm: missing === 0,
    balanceAvailableUsd: usd(balance),
    missingUsd: usd(missing),
  };
}

function chargeRecord(world: World, charge: Charge): FareCharge {
  const { id, status, fareCents, feeCents, exchangeRate, expiresAt } = charge;
  const unit = world.units.get(charge.unitId);
  const trayecto = findTrayecto(unit?.routeId);
  const total = fareCents + feeCents;
  const totalVes = ves(total, exchangeRate);
  const feeVes = ves(feeCents, exchangeRate);
  return {
    id,
    status,
    // The total minus the fee, so that the amounts add up. If they were rounded separately, they
    // could be 0.01 off.
    baseAmountVes: Math.round((totalVes - feeVes) * 100) / 100,
    feeAmountVes: feeVes,
    totalAmountVes: totalVes,
    totalUsd: usd(total),
    totalUsdCents: total,
    exchangeRate,
    expiresAt: iso(expiresAt),
    fare: { label: 'Pasaje' },
    route: { code: trayecto?.code ?? '', name: trayecto?.name ?? '' },
    unit: { id: charge.unitId, code: unit?.code ?? '', plate: unit?.plate ?? '' },
    driverName: world.accounts.get(unit?.driverId)?.name ?? 'Usuario eliminado',
  };
}
