import { Type } from '@sinclair/typebox';
import { randomInt } from 'node:crypto';

import type { WhatsAppLink } from '@/domain/messages';

import type { Api } from '../http/server';
import { badInput, notNow } from '../refusal';
import { waitMs } from '../town/townLife';
import type { World } from '../world';
import type { Account } from './account';

/**
 * The service has no connection to WhatsApp. The chat counts as linked after the time that its
 * owner would need to send the code.
 */
const SENT_SECONDS = 20;

const Choices = Type.Object({ rideAlerts: Type.Boolean(), driverAlerts: Type.Boolean() });

/** The calls that link an account to a WhatsApp chat by a code. */
export function whatsAppCalls(api: Api, { accounts, clock, life }: World): void {
  const linkOf = ({ whatsApp }: Account): WhatsAppLink => {
    if (!whatsApp || whatsApp.linkedAt > clock.now()) {
      return { linked: false, rideAlerts: false, driverAlerts: false };
    }
    const { rideAlerts, driverAlerts } = whatsApp;
    return { linked: true, rideAlerts, driverAlerts };
  };

  api.get('/whatsapp/link', async ({ account }) => linkOf(account));

  api.post('/whatsapp/link/code', { schema: { body: Choices } }, async ({ account, body }) => {
    if (!body.rideAlerts && !body.driverAlerts)
      throw badInput('Elige qué alertas quieres recibir.');
    if (linkOf(account).linked) throw notNow('Tu WhatsApp ya está vinculado.');
    const linkedAt = clock.now() + waitMs(life, SENT_SECONDS);
    accounts.update(account, { whatsApp: { ...body, linkedAt } });
    return { code: String(randomInt(1_000_000)).padStart(6, '0') };
  });

  api.delete('/whatsapp/link', async ({ account }) => {
    accounts.update(account, { whatsApp: null });
    return {};
  });
}
