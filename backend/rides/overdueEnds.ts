import { SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { passengerName } from './passengerName';
import type { Ride } from './ride';
import { cashDue } from './rideMoney';
import { completeRide, giveUpDriver, tellLater } from './rides';

const CHECK_MS = 15_000;
const REACHED_MS = 10_000;
/**
 * How long a driver has to confirm the drop-off of somebody who says that they got off. Until then that passenger
 * can ask for no other vehicle, though one of another line may be where they change.
 */
const ANSWER_MS = 5 * 60_000;
/** By then everybody has got off somewhere. */
const LONGEST_MS = 2 * 60 * 60_000;

/**
 * Only a driver can end the ride of somebody aboard, and nobody can have two rides: whoever has got off
 * isn't kept by a driver who forgets it, or whose phone broke. What wasn't paid stays due. Who waits in the
 * street for a driver of whom nothing is heard gets their money back, and looks for another.
 */
export function endOverdueRides(world: World): void {
  world.clock.every(CHECK_MS, () => {
    for (const unit of world.units.all()) {
      const rides = world.acceptedRides(unit.id);
      if (rides.length === 0 && unit.untoldEnds.length === 0) continue;
      const silence = silenceOf(world, unit);
      if (unit.untoldEnds.length > 0 && silence < CHECK_MS) tellSoon(world, unit);
      for (const ride of rides) {
        // A driver who was away before doesn't count as lost to a new ride.
        const lostFor = Math.min(silence, world.clock.now() - ride.createdAt);
        if (ride.status === 'MATCHED') {
          // A passenger at whose pickup the vehicle has arrived may sit in it, while its driver has no
          // connection to say so.
          if (lostFor <= (ride.arrivedAt ? LONGEST_MS : SILENCE_MS)) continue;
          giveUpDriver(world, ride);
        } else {
          if (!isOverdue(world, ride, lostFor)) continue;
          completeRide(world, ride);
        }
        tellLater(world, unit, ride);
      }
    }
  });
}

function isOverdue({ clock }: World, ride: Ride, lostFor: number): boolean {
  const saidAt = ride.dropoffReportedAt ?? ride.confirmation.arrival?.at;
  if (saidAt === undefined) return lostFor > LONGEST_MS;
  return lostFor > SILENCE_MS || clock.now() - saidAt > ANSWER_MS;
}

/** A phone that is away hears nothing, and one that is back needs a moment until messages reach it. */
function tellSoon(world: World, unit: Unit): void {
  world.clock.after(REACHED_MS, () => {
    for (const id of unit.untoldEnds) {
      const ride = world.rides.get(id);
      if (ride && !waitsAgain(world, unit, ride))
        world.raise({ type: 'passenger-asks', ride, message: endOf(world, ride) });
    }
    world.units.update(unit, { untoldEnds: [] });
  });
}

/**
 * Whether the passenger has asked once more, and this driver fetches them: after news of the old ride's end
 * the driver would drive on.
 */
const waitsAgain = (world: World, unit: Unit, { status, passengerId }: Ride) =>
  status === 'CANCELLED' &&
  world.acceptedRides(unit.id).some((ride) => ride.passengerId === passengerId);

function endOf(world: World, ride: Ride): string {
  const name = passengerName(world, ride);
  if (ride.status !== 'COMPLETED') return `Estuviste sin conexión y ${name} ya no te espera.`;
  const isClosed = `${name} ya bajó y cerramos su viaje.`;
  return cashDue(ride) > 0 ? `${isClosed} Si te pagó, confírmalo en Pagos pendientes.` : isClosed;
}
