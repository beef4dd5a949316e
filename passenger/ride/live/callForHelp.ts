import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { within } from '@/core/tools/within';
import { EMERGENCY_SUBJECT, isFinished, type SupportTicket } from '@/domain/messages';
import type { ClientProfile } from '@/domain/passengers';
import type { RideRequest } from '@/domain/rides';

import { ridePath } from '../ridePath';
import type { EmergencyCase } from './state';

const ANSWER_MS = 10_000;
const LOOK_MS = 6000;
const NOTE = 'SOS activado desde el viaje en curso';
const UNSURE = 'No sabemos si soporte recibió tu SOS. Actívalo otra vez.';

/**
 * Calls for help. If the answer is lost, this calls again, which opens no second case, and looks
 * for the case in support's list. It then only reports a failure if that list has no case. If the
 * list can't be read either, the error says that the outcome is unknown.
 */
export async function callForHelp(ride: RideRequest): Promise<EmergencyCase> {
  const call = async () => {
    const path = ridePath(ride.id, 'emergency');
    return (await tell<EmergencyCase | null>(path, { note: NOTE }, { timeout: ANSWER_MS })) ?? {};
  };
  const find = () => within(LOOK_MS, findCase(ride));
  try {
    return await call();
  } catch (failure) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    // Call again and look for the case at the same time, since the passenger urgently needs help.
    const again = call().catch(() => undefined);
    const known = (await find().catch(() => undefined)) ?? (await again);
    if (known) return known;
    const found = await find().catch(() => {
      throw new Error(UNSURE);
    });
    if (!found) throw failure;
    return found;
  }
}

/**
 * The open case of this ride in support's list. Undefined if there is none. A solved case belongs
 * to an earlier call.
 */
async function findCase({ createdAt }: RideRequest): Promise<EmergencyCase | undefined> {
  const [tickets, profile] = await Promise.all([
    read<{ items?: SupportTicket[] }>('/client/support/tickets', { retry: false }),
    read<ClientProfile | null>('/client/profile', { retry: false }).catch(() => null),
  ]);
  const since = Date.parse(createdAt);
  const ticket = tickets.items?.find(
    ({ subject, status, createdAt: openedAt }) =>
      subject === EMERGENCY_SUBJECT && !isFinished({ status }) && Date.parse(openedAt) >= since,
  );
  return ticket && { supportTicketId: ticket.id, emergencyPhone: profile?.emergencyPhone };
}
