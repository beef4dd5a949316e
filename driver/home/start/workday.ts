import { isRefusal } from '@/core/api/ambiguousFailure';
import { insist } from '@/core/api/insist';
import { tell } from '@/core/api/tell';
import { stopKeltoNavigationSession } from '@/core/guidance/session';
import {
  endTrackingOf,
  prepareTracking,
  startBackgroundTracking,
  stopBackgroundTracking,
} from '@/core/location/driverTracking';
import { sendLocalDriverAlert } from '@/core/push/driverPush';
import { withTerms } from '@/core/session/terms';
import { pause } from '@/core/tools/pause';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import { haptics } from '@/device/haptics';
import { links } from '@/device/links';
import { location } from '@/device/location';
import { showAtHome } from '@/driver/dispatch/unitStatus';
import type { HomeStore } from '@/driver/home/ways';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import type { HomeData } from '@/driver/home/work/useHomeData';
import { endDay } from '@/driver/journey/endDay';
import { startKeltoJourney, stopKeltoJourney } from '@/driver/journey/journeyInterface';
import { unitPath } from '@/driver/journey/unitPath';
import { clearStoredWorkZone } from '@/driver/journey/workZones';

import { ensureAlerts } from './ensureAlerts';
import { startDay } from './startDay';
import { chooseTrayecto } from './startingDirection';

/** Time limits for the steps of a start or an end, so that the driver never waits for long. */
const FIX_MS = 12_000;
const STEP_MS = 12_000;
const BACK_MS = 5000;
const LOOK_MS = 4000;

/** The slide's actions: they start, resume or end the workday. */

const heard = (home: HomeStore) =>
  ensureAlerts((isRegistered) => home.set({ hearsAlerts: isRegistered }));

export const start = (data: HomeData, home: HomeStore) =>
  startDay(
    {
      unit: data.unit,
      trayecto: data.trayecto,
      direction: data.direction,
      hasPhoto: data.photo !== '',
      isTrayectoOpen: data.isTrayectoOpen,
    },
    {
      show: home.show,
      tell: showKeltoAlert,
      ask: showKeltoActions,
      chooseDirection: (trayecto) => chooseTrayecto(trayecto, data, home),
      ensureAlerts: () => heard(home),
      setBusy: (busy) => home.set({ busy }),
      prepareTracking,
      currentFix: () =>
        // The phone's own error message isn't meant for drivers.
        within(FIX_MS, location.currentFix('high')).catch(() => {
          throw new Error('No encontramos tu ubicación. Inténtalo afuera.');
        }),
      startUnit: (unitId, routeId, { latitude: lat, longitude: lng, heading, speed }) =>
        withTerms('DRIVER_TERMS', () =>
          tell(
            unitPath(unitId, 'start'),
            { routeId, lat, lng, heading, speed },
            { timeout: STEP_MS },
          ),
        ),
      startJourney: startKeltoJourney,
      startTracking: startBackgroundTracking,
      stopJourney: (unitId) => within(BACK_MS, stopKeltoJourney(unitId)),
      // `startDay` repeats this by itself.
      stopUnit: (unitId) => tell(unitPath(unitId, 'stop'), {}, { timeout: BACK_MS }),
      stopTracking: stopBackgroundTracking,
      announce: sendLocalDriverAlert,
      feel: (outcome) => haptics[outcome](),
      loadAccount,
      openSettings: links.openSettings,
      wait: pause,
    },
  );

export async function resume({ unit }: Pick<HomeData, 'unit'>, home: HomeStore): Promise<void> {
  if (!unit || !(await heard(home))) return;
  await run(home, 'No pudimos reanudar', async () => {
    await prepareTracking();
    try {
      await withTerms('DRIVER_TERMS', () => insist(unitPath(unit.id, 'resume')));
    } catch (failure) {
      // If only the answer was lost, keep the updates running: the unit may be online, and an app
      // in the background couldn't start them again.
      if (isRefusal(failure)) await endTrackingOf('').catch(() => undefined);
      throw failure;
    }
    showAtHome(unit.id, 'ACTIVE');
    // Ignore a failure here: the unit is online, and the home keeps trying to track it.
    await startBackgroundTracking(unit.id).catch(() => undefined);
    haptics.success();
  });
}

export async function stop({ unit }: Pick<HomeData, 'unit'>, home: HomeStore): Promise<void> {
  if (!unit) return;
  await run(home, 'No pudimos finalizar la jornada', async () => {
    try {
      await endDay(unit.id);
      showAtHome(unit.id, 'OFFLINE');
      await stopKeltoNavigationSession();
      await stopBackgroundTracking();
    } catch (failure) {
      haptics.error();
      throw failure;
    }
    await clearStoredWorkZone().catch(() => undefined);
    home.set({ direction: null });
    haptics.success();
    await sendLocalDriverAlert('Jornada finalizada', 'La unidad quedó fuera de línea.').catch(
      () => undefined,
    );
  });
}

/** Loads the account even after a failure, since only the answer may have been lost. */
async function run(home: HomeStore, failed: string, action: () => Promise<void>): Promise<void> {
  home.set({ busy: true });
  try {
    await action();
    // The screen already shows the result, so a dead connection must not lock the slide.
    await within(LOOK_MS, loadAccount()).catch(() => undefined);
  } catch (failure) {
    void loadAccount();
    await showKeltoAlert({
      title: failed,
      message: messageOf(failure, 'Inténtalo nuevamente.'),
      tone: 'danger',
      icon: 'alert-circle-outline',
    });
  } finally {
    home.set({ busy: false });
  }
}
