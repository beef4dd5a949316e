import { createHash } from 'node:crypto';

import { notNow } from '../refusal';
import { isPromisedBy } from '../rides/aim';
import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { fits } from './availability';
import type { Bundle, BundleOutcome } from './journey';
import { journeyOf, momentOf, needJourney } from './journeys';
import { acceptRide, rejectRides, updateOffers } from './offers';
import { seatsOf } from './seats';

/**
 * The group of rides that is proposed to the unit now. If fewer than two fit together, the group is
 * a single ride, even a private one, because the driver's home shows no other requests.
 */
export function bundleOf(world: World, unit: Unit): Bundle | null {
  const journey = journeyOf(world, unit);
  if (!journey) return null;
  const moment = momentOf(world, journey);
  const isRead = ({ id }: Ride) => moment.bundle?.rides.some((ride) => ride.id === id);
  let free = seatsOf(world, journey).seatsAvailable;
  const offers = updateOffers(world, unit);
  const together = offers.filter((ride) => {
    if (ride.exclusive || ride.partySize > free) return false;
    // A passenger whom the driver has just passed can't join a group, but stays in the one that the
    // driver is reading.
    if (!isRead(ride) && !fits(world, unit, ride)) return false;
    free -= ride.partySize;
    return true;
  });
  // If a nearer passenger asks, too, the driver keeps the one that they are reading about.
  const single = offers.find(isRead) ?? offers[0];
  if (!single) return null;
  const rides = together.length > 1 ? together : [single];
  const ids = rides.map(({ id }) => id).sort();
  const hash = createHash('sha256').update(ids.join()).digest('hex');
  const bundle = { batchId: `grupo-${hash.slice(0, 16)}`, rides };
  moment.bundle = bundle;
  return bundle;
}

/** Accepts all rides of the group that still fit, or none if `batchId` belongs to another group. */
export function acceptBundle(world: World, unit: Unit, batchId?: string): BundleOutcome {
  const moment = momentOf(world, needJourney(world, unit));
  const canJoin = (ride: Ride) => fits(world, unit, ride, 'ASKED');
  const { acceptedBundle, bundle: read } = moment;
  // The first answer may have been lost.
  if (batchId && batchId === acceptedBundle?.batchId) return acceptedBundle.outcome;
  // While the driver was reading, another request may have joined the group, or one of its offers
  // may have expired. If all the rides still fit, accept the group as it was read.
  const isAsRead = read?.batchId === batchId && read?.rides.every((ride) => canJoin(ride));
  const bundle = isAsRead ? read : bundleOf(world, unit);
  if (!bundle || (batchId && batchId !== bundle.batchId)) {
    return { acceptedCount: 0, skippedCount: bundle?.rides.length ?? 0, replanned: false };
  }
  let acceptedCount = 0;
  for (const ride of bundle.rides) {
    if (!canJoin(ride)) continue;
    acceptRide(world, unit, ride);
    acceptedCount += 1;
  }
  const skippedCount = bundle.rides.length - acceptedCount;
  const outcome = { acceptedCount, skippedCount, replanned: acceptedCount > 0 };
  moment.acceptedBundle = { batchId: bundle.batchId, outcome };
  return outcome;
}

export function rejectBundle(world: World, unit: Unit, batchId?: string): void {
  const moment = momentOf(world, needJourney(world, unit));
  // The first answer may have been lost.
  if (batchId && batchId === moment.rejectedBatchId) return;
  const bundle = bundleOf(world, unit);
  // Don't report this as done. If the group was accepted in the meantime, its passengers would wait
  // for a driver who doesn't come.
  if (!bundle || (batchId && batchId !== bundle.batchId)) throw notNow('La recomendación cambió.');
  moment.rejectedBatchId = bundle.batchId;
  // Ignoring a group doesn't reject the reserved ride that this driver has promised to take, or its
  // passenger would lose them. It is proposed alone afterwards, and can be rejected then.
  const isKept = (ride: Ride) => bundle.rides.length > 1 && isPromisedBy(world, ride, unit);
  const rejected = bundle.rides.filter((ride) => !isKept(ride));
  rejectRides(
    world,
    unit,
    rejected.map(({ id }) => id),
  );
}
