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
const UNSURE =
  'No pudimos confirmar si soporte recibió tu SOS. Revisa tu conexión y pulsa de nuevo: no se abrirá otro caso.';

/**
 * Calls for help. Whoever calls twice has one case; when both answers are lost, support's own list tells
 * whether it knows. Only what is sure is told as a failure.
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
    // A second call and the search for the case run together: nobody in need should wait for one after the other.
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

/** The open case of this ride as support has it; undefined when there is none. A solved case was another call. */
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
