import { isManualKeltoPayment } from '@/domain/tripPayment';

import { runTask } from '../clock';
import { isCreditBlocked } from '../finance/credit';
import type { Ride } from '../rides/ride';
import { isVague, tellsNearby } from '../units/accuracy';
import type { World } from '../world';
import { awaitBusyDriver, awaitNext, awaitNobody } from './asking';
import { updateGuidance } from './guidance';
import { followLeg, journeyOf, turnAtEnd } from './journeys';
import { suggestDropoffs } from './lastDropoffs';
import { turnAfterEnd } from './missedTurn';
import { followBranch } from './navigationPlan';
import { releaseWhoAsked, updateOffers } from './offers';

const TICK_MS = 1000;

/**
 * Keeps journeys up to date even while no app asks for them, so that drivers get offers at once,
 * and advice when it is due. Rests while no unit has a journey.
 */
export function watchJourneys(world: World): void {
  let isWatching = false;

  function tick(): void {
    const units = world.units.all().filter((unit) => journeyOf(world, unit));
    isWatching = units.length > 0;
    if (isWatching) world.clock.after(TICK_MS, tick);
    for (const unit of units) {
      // An error in one journey mustn't stop the updates of the others.
      void runTask(() => {
        updateOffers(world, unit);
        awaitBusyDriver(world, unit);
        updateGuidance(world, unit);
        suggestDropoffs(world, unit);
      });
    }
  }

  const begin = () => {
    if (isWatching) return;
    isWatching = true;
    world.clock.after(TICK_MS, tick);
  };

  world.onEvent((event) => {
    if (event.type === 'journey-changed') {
      begin();
      awaitNobody(world, event.unit);
    }
    if (event.type === 'journey-changed' || event.type === 'ride-matched') {
      releaseWhoAsked(world, event.unit);
      awaitNext(world, event.unit);
    }
    if (event.type === 'ride-completed' || event.type === 'ride-cancelled') {
      // A parked phone sends no positions, so nothing else would turn the journey after the last
      // drop-off.
      const unit = world.units.get(event.ride.unitId);
      if (unit) turnAtEnd(world, unit);
      tellOfDebt(world, event.ride);
    }
    if (event.type === 'ride-paid' && isLateCash(event.ride)) tellOfDebt(world, event.ride);
    if (event.type !== 'unit-moved') return;
    if (tellsNearby(event.fix)) followLeg(world, event.unit, event.fix);
    turnAfterEnd(world, event.unit, event.fix);
    if (isVague(event.fix)) return;
    followBranch(world, event.unit, event.fix);
    releaseWhoAsked(world, event.unit);
  });
  // Journeys go on after a restart.
  begin();
}

/** Whether the driver has received the cash after the ride, and owes Kelto's share only now. */
const isLateCash = ({ status, paymentMethod }: Ride): boolean =>
  status === 'COMPLETED' && isManualKeltoPayment(paymentMethod);

/**
 * Called after each ride, and when its cash comes later. A driver whose debt has reached its limit
 * gets no more requests, but the operation screen goes on looking for them.
 */
function tellOfDebt(world: World, { unitId }: Ride): void {
  const unit = world.units.get(unitId);
  if (!unit || world.acceptedRides(unit.id).length > 0) return;
  if (isCreditBlocked(world, unit.driverId)) world.raise({ type: 'credit-used-up', unit });
}
