import { isManualKeltoPayment } from '@/domain/tripPayment';

import { GAP_MS } from '../accounts/presence';
import { runTask } from '../clock';
import { SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { passengerName } from './passengerName';
import { directionOfRide } from './ride';
import type { Ride } from './ride';
import { cashDue } from './rideMoney';
import { completeRide, giveUpDriver, tellLater } from './rides';
import { noteSilence } from './silentTogether';

const CHECK_MS = 15_000;
const REACHED_MS = 10_000;
/**
 * How long a driver has to confirm the drop-off after the passenger has reported getting off. Until
 * then, the passenger can't request another vehicle, for example to change to another trayecto.
 */
const ANSWER_MS = 5 * 60_000;
/** After this time without contact with the driver, every passenger has got off somewhere. */
const LONGEST_MS = 2 * 60 * 60_000;
/**
 * How long a ride stays open in a power cut. This is shorter than a night, so that no driver who
 * went home without ending the workday begins the next one with yesterday's passenger.
 */
const LONGEST_CUT_MS = 4 * 60 * 60_000;

/**
 * Ends rides that nobody else will end. A passenger aboard can't end the ride themselves, and
 * nobody can have two rides. So a passenger who has got off mustn't depend on a driver who forgets
 * it, or whose phone is broken. What wasn't paid stays due. A passenger who waits in the street for
 * a driver who is out of contact gets their money back and can look for another one.
 */
export function endOverdueRides(world: World): void {
  let checkedAt = world.clock.now();
  world.clock.every(CHECK_MS, () => {
    const sinceCheck = world.clock.now() - checkedAt;
    checkedAt += sinceCheck;
    // An error in one ride mustn't keep those of the other units from ending.
    for (const unit of world.units.all()) {
      void runTask(() => endOverdueRidesOf(world, unit, sinceCheck));
    }
  });
}

function endOverdueRidesOf(world: World, unit: Unit, sinceCheck: number): void {
  const rides = world.acceptedRides(unit.id);
  if (rides.length === 0 && unit.untoldEnds.length === 0) return;
  const silence = silenceOf(world, unit);
  if (unit.untoldEnds.length > 0 && silence < CHECK_MS) tellSoon(world, unit);
  for (const ride of rides) {
    // Don't count the time before the ride, when the driver may have been offline, too.
    const lostFor = Math.min(silence, world.clock.now() - ride.createdAt);
    if (ride.status === 'MATCHED') {
      noteSilence(world, ride, lostFor);
      // If the vehicle has arrived, the passenger may be in it while the driver has no connection
      // to report it.
      const limit = ride.arrivedAt ? LONGEST_MS : SILENCE_MS;
      if (lostFor <= limit) continue;
      if (passengerBackFor(world, ride, lostFor) <= SILENCE_MS) {
        // Only the first check after the limit warns the passenger, however late it comes.
        if (lostFor - sinceCheck <= limit) world.raise({ type: 'driver-silent', ride });
        continue;
      }
      giveUpDriver(world, ride);
    } else {
      if (!isOverdue(world, ride, lostFor)) continue;
      completeRide(world, ride);
    }
    tellLater(world, unit, ride);
  }
}

/**
 * How long ago the passenger was back in contact while the driver wasn't. If both fell silent
 * together, as in a power cut, the passenger may get on all the same. Once they are back, the driver
 * has time to come back, too, and to report it. It doesn't matter if the passenger then puts the
 * phone away again.
 */
function passengerBackFor(
  { clock, accounts, presence }: World,
  { passengerId, createdAt }: Ride,
  lostFor: number,
): number {
  const now = clock.now();
  const isSimulated = accounts.get(passengerId)?.isSimulated;
  if (isSimulated || now - createdAt > LONGEST_CUT_MS) return Infinity;
  const heardAt = presence.heardAt(passengerId) ?? 0;
  const wasHeardLater = heardAt - (now - lostFor) > GAP_MS;
  return wasHeardLater ? now - presence.backAt(passengerId) : 0;
}

function isOverdue({ clock }: World, ride: Ride, lostFor: number): boolean {
  const saidAt = ride.dropoffReportedAt ?? ride.confirmation.arrival?.at;
  if (saidAt === undefined) return lostFor > LONGEST_MS;
  return lostFor > SILENCE_MS || clock.now() - saidAt > ANSWER_MS;
}

/**
 * Tells the driver about the rides that ended while their phone was offline. Waits a moment first,
 * since messages don't reach a phone as soon as it is back.
 */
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
 * Whether the passenger has requested another ride, and this driver is picking them up. A message
 * about the end of the first ride would make the driver drive on.
 */
const waitsAgain = (world: World, unit: Unit, { status, passengerId }: Ride) =>
  status === 'CANCELLED' &&
  world.acceptedRides(unit.id).some((ride) => ride.passengerId === passengerId);

function endOf(world: World, ride: Ride): string {
  const name = passengerName(world, ride);
  const isOldLine = !directionOfRide(ride);
  if (ride.status !== 'COMPLETED') {
    if (isOldLine) return `Tu trayecto ya no existe y ${name} ya no te espera.`;
    const end = `Estuviste sin conexión y ${name} ya no te espera.`;
    // The passenger may have got on all the same. A fare that wasn't paid in cash was returned then.
    const isCash = isManualKeltoPayment(ride.paymentMethod);
    return isCash ? end : `${end} Si viajó contigo, escribe a soporte.`;
  }
  const isClosed = isOldLine
    ? `Tu trayecto ya no existe y cerramos el viaje de ${name}.`
    : `${name} ya bajó y cerramos su viaje.`;
  // These are the words on the buttons that lead to the list of unpaid trips.
  const hint = 'Si te pagó, confírmalo en “Reportar pago pendiente”.';
  return cashDue(ride) > 0 ? `${isClosed} ${hint}` : isClosed;
}
