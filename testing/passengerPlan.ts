import { waitFor } from '@testing-library/react-native';

import type { Service } from '@/backend/service';
import { passengerQueries } from '@/core/data/queryClient';
import { locationControls } from '@/device/location/index.simulated';
import type { RouteParam } from '@/passenger/kit/routeParams';
import { createLiveRide } from '@/passenger/ride/live/liveRide';
import { readPlannerParams } from '@/passenger/ride/plan/params';
import { createPlanner } from '@/passenger/ride/plan/planner';
import type { PlannerDoors } from '@/passenger/ride/plan/planTools';
import { isQuoteValid } from '@/passenger/ride/plan/quoteFigures';

import { signInAs } from './signInAs';
import { alongRoute, workingUnit } from './workingUnit';

const running: (() => void)[] = [];
afterEach(() => {
  running.splice(0).forEach((end) => end());
  // Answers left in the cache would keep the test process running.
  passengerQueries.clear();
});

export async function standAlong(meters: number): Promise<void> {
  const { lat, lng } = alongRoute(meters);
  locationControls.setPermission('granted', 'denied');
  await locationControls.moveTo({ latitude: lat, longitude: lng });
}

/** Opens a planner with a vehicle on its way to the passenger. It closes when the test ends. */
export async function openPlanner(
  service: Service,
  { isDirect = false, as = 'pasajera@example.com' } = {},
) {
  workingUnit(service);
  await signInAs(as);
  await standAlong(1500);
  const live = createLiveRide();
  const left: string[] = [];
  let address: Record<string, RouteParam> = {};
  /** Opens the planner's screen as other screens do: its former parameters are gone. */
  function navigate(params: Record<string, RouteParam>) {
    address = params;
    planner.hear(readPlannerParams(address));
  }
  const doors: PlannerDoors = {
    setParams: (params) => navigate({ ...address, ...params }),
    toHome: () => left.push('home'),
    back: () => left.push('back'),
    saveCustomPlace: async (place) => ({ ...place, id: 'lugar', kind: 'CUSTOM' }),
    remember: async () => undefined,
  };
  const planner = createPlanner({ userId: 'cuenta-pasajera', isDirect, live, doors: () => doors });
  running.push(planner.start(), planner.focus());
  const { store, actions } = planner;
  const plan = store.getState;
  const ride = live.store.getState;
  const until = (check: () => unknown) => waitFor(() => expect(check()).toBeTruthy());
  planner.know({ balanceUsd: 25, exchangeRate: 36.5 });
  await until(() => plan().originIsKnown && !plan().isLocating);

  return {
    planner,
    navigate,
    actions,
    live,
    plan,
    ride,
    until,
    left,
    /** Closes the planner's screen. */
    close: () => running.splice(0).forEach((end) => end()),
    /** Opens another planner for the same ride, whose screen is covered. */
    openBehind() {
      const behind = createPlanner({ userId: 'cuenta-pasajera', live, doors: () => doors });
      running.push(behind.start());
      return behind.store.getState;
    },
    /** Chooses a destination on the vehicle's route and how to pay, and goes to the last page. */
    async planTrip(method: 'CASH' | 'KELTO_BALANCE' | 'PAGO_MOVIL' | 'USD_CASH' = 'USD_CASH') {
      const { lat, lng } = alongRoute(4000);
      await planner.actions.chooseSavedPlace({
        id: 'trabajo',
        label: 'Trabajo',
        address: 'Avenida Bella Vista',
        kind: 'WORK',
        lat,
        lng,
      });
      await until(() => plan().stage === 'READY' && isQuoteValid(plan()));
      actions.choosePayment(method);
      actions.goToStep(4);
    },
  };
}
