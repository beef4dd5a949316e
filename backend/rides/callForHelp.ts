import { EMERGENCY_SUBJECT, isFinished } from '@/domain/messages';
import { venezuelaTime } from '@/domain/venezuelaTime';

import { iso } from '../clock';
import { labelOf } from '../maps/places';
import type { Ticket } from '../support/ticket';
import { conversation, openTicket, writeMessage } from '../support/tickets';
import type { Fix } from '../units/unit';
import type { World } from '../world';
import type { Ride } from './ride';

/** A call for help within this time is the same one: its answer may have been lost. */
const NEW_CALL_MS = 60_000;
/** How many calls are added to a ticket within that time. Their texts may differ. */
const MOST_CALLS = 3;
/** How many tickets an account opens within an hour. Later calls are added to its last one. */
const MOST_TICKETS = 5;
const HOUR_MS = 60 * 60_000;

/**
 * Opens only one ticket for each ride, however often the button is pressed. A later call is added
 * to it, because the vehicle is somewhere else by then. If the ticket was already solved, it opens
 * again.
 */
export function callForHelp(world: World, ride: Ride, note: string): Ticket {
  const { passengerId: accountId, id: rideId } = ride;
  const { clock, counts } = world;
  const tickets = world
    .ticketsOfAccount(accountId)
    .filter(({ subject }) => subject === EMERGENCY_SUBJECT);
  const opened = `help ${accountId}`;
  const known =
    tickets.find((ticket) => ticket.rideId === rideId) ??
    (counts.endOf(opened, MOST_TICKETS) > 0 ? tickets.at(-1) : undefined);
  const text = note.trim() || 'Necesito ayuda en este viaje.';
  const message = [text, ...whereabouts(world, ride)].join('\n');
  if (known) {
    // Leave out what the passenger has written to support since, because it has no position.
    const last = conversation(world, known).findLast(({ body }) => body.startsWith(text));
    const isLater = clock.now() - (last?.at ?? 0) >= NEW_CALL_MS;
    const added = `help ${known.id}`;
    if (isFinished(known) || (isLater && counts.endOf(added, MOST_CALLS) === 0)) {
      counts.add(added, NEW_CALL_MS);
      writeMessage(world, known, message);
    }
    return known;
  }
  counts.add(opened, HOUR_MS);
  return openTicket(world, {
    accountId,
    mode: 'PASSENGER',
    category: 'ROUTES',
    subject: EMERGENCY_SUBJECT,
    message,
    rideId,
  });
}

/**
 * The vehicle, its driver and its last position. The app promises that support gets them. They are
 * part of the message, since the vehicle may be elsewhere when somebody reads it.
 */
function whereabouts({ units, accounts, fixes }: World, ride: Ride): string[] {
  const { unitId, endedAt, lastFix } = ride;
  const unit = units.get(unitId);
  if (!unit) return [];
  const driver = accounts.get(unit.driverId)?.name ?? '';
  const place = endedAt === null ? fixes.get(unit.id) : lastFix;
  return [
    `Conductor: ${driver}. Unidad ${unit.code}, placa ${unit.plate}.`,
    ...(place ? [`Última ubicación: ${placeText(place)}`] : []),
    // The passenger may have really got off there, and not be in the vehicle any more.
    ...(endedAt === null && lastFix ? [`Bajada reportada: ${placeText(lastFix)}`] : []),
  ];
}

const placeText = (fix: Fix): string =>
  `${labelOf(fix)} (${fix.lat}, ${fix.lng}), ${venezuelaTime(iso(fix.at))}`;
