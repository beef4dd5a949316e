import { waitFor } from '@testing-library/react-native';

import type { RideWishes } from '@/backend/rides/ride';
import type { Service } from '@/backend/service';
import { takeDialogPresenter } from '@/core/ui/dialogs';
import { locationControls } from '@/device/location/index.simulated';
import { selectedCandidate } from '@/driver/operation/figures';
import { createOperation, type Operation } from '@/driver/operation/operation';
import { phoneServices } from '@/driver/operation/services';

import { askAt, goToWork, line, post, UNIT_ID, UNIT_PATH } from './driverAtWork';

/** Starts the workday of a unit that drives to the end of the trayecto, with this phone in it. */
export async function startDay(): Promise<void> {
  locationControls.setPermission('granted', 'granted');
  await standAt(0);
  await goToWork();
}

export async function standAt(index: number, speed = 0): Promise<void> {
  const { lat, lng } = line[index] ?? { lat: 0, lng: 0 };
  await locationControls.moveTo({ latitude: lat, longitude: lng, speed });
}

/** Uses the operation screen's state and actions as a driver would. */
export function handOn({ store, actions }: Operation) {
  const see = store.getState;
  const until = (check: () => unknown) => waitFor(() => expect(check()).toBeTruthy());
  return {
    see,
    until,
    /** Accepts the offer in front as soon as there is one. */
    async accept() {
      await until(() => selectedCandidate(see()));
      const candidate = selectedCandidate(see());
      if (candidate) await actions.acceptCandidate(candidate);
    },
    /** Answers the question of a running action. Returns the question's title. */
    async agree(action: Promise<unknown>, isYes = true) {
      await waitFor(() => expect(see().question).not.toBeNull());
      const { title } = see().question ?? {};
      actions.answer(isYes);
      await action;
      return title;
    },
  };
}

/** Everything that runs until the end of the test. */
const running: (() => void)[] = [];
export function openOperation(): Operation {
  const operation = createOperation({
    unitId: UNIT_ID,
    userId: 'cuenta-mixta',
    services: phoneServices,
  });
  running.push(operation.start());
  return operation;
}
afterEach(() => running.splice(0).forEach((end) => end()));

/** Sets the driver's answers to the app's own dialogs, in order. */
export function willChoose(...choices: string[]): void {
  running.push(takeDialogPresenter(({ settle }) => settle(choices.shift() ?? null)));
}

/** Starts a workday with one accepted passenger. The ride's id is part of the ids of its stops. */
export async function dayWithPassenger(service: Service, changes: Partial<RideWishes> = {}) {
  await startDay();
  const ride = askAt(service, 'pasajera', 12, changes);
  await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
  await standAt(12);
  // The phone knows the service's time only to the second, and what it saves must be later than the
  // start.
  await service.clock.advance(2000);
  const operation = openOperation();
  const hand = handOn(operation);
  await hand.until(() => hand.see().journey?.nextStop && hand.see().autopilotIsKnown);
  return { ride, hand, ...operation };
}
