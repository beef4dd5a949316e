import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import type { FareCharge } from '@/domain/money';

import type { Chance } from './chance';
import type { Passenger } from './passengerMemory';

/** Answers a fare that a bus asks for on board. If the answer is lost, the next look finds out. */
export async function answerFareOnBoard(chance: Chance): Promise<void> {
  const path = '/client/fare-charges';
  const pending = await read<{ charge: FareCharge; preview: { canConfirm: boolean } } | null>(
    `${path}/pending`,
  );
  if (!pending?.charge) return;
  const accepts = pending.preview.canConfirm && chance.percent(80);
  await tell(`${path}/${pending.charge.id}/${accepts ? 'confirm' : 'reject'}`);
}

/** What a passenger does on the phone while there is no vehicle to wait for. */
export async function passTheTime(me: Passenger, chance: Chance): Promise<void> {
  const lastRide = me.promised.rides.at(-1);
  if (lastRide && chance.percent(60)) {
    await tell(`/client/ride-requests/${lastRide}/rate`, { rating: chance.between(1, 5) });
    return;
  }
  me.pressed.support += 1;
  await tell('/client/support/tickets', {
    category: 'OTHER',
    subject: `Consulta ${me.pressed.support}`,
    message: 'Dejé mi paraguas en la unidad.',
    key: `${me.id}-${me.pressed.support}`,
  });
}
