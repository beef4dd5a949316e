import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { enqueueOffline, type OfflineKind } from '@/core/location/offlineQueue';
import { withTerms } from '@/core/session/terms';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import type { UnitOperation } from '@/domain/journeys';
import type { DriverUnit } from '@/domain/units';
import { setKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { showAtHome } from '@/driver/dispatch/unitStatus';
import { endDay } from '@/driver/journey/endDay';
import { activePassengers } from '@/driver/journey/figures';
import { setKeltoManualFull } from '@/driver/journey/journeyInterface';
import { mendMissingJourney } from '@/driver/journey/missingJourney';
import { unitPath } from '@/driver/journey/unitPath';
import { clearStoredWorkZone } from '@/driver/journey/workZones';

import type { ActionTools } from './actionTools';
import { displayPosition } from './gate';
import { incidentReport } from './incidents';

const ASK_AGAIN_MS = 10_000;
const SEATS_CLOSED = 'Unidad llena. Nuevas solicitudes pausadas.';

/** Actions for the unit itself: its seats, breaks, incident reports and the end of the workday. */
export function createUnitActions(tools: ActionTools, userId: string | undefined) {
  const {
    unitId,
    store,
    get,
    set,
    say,
    sayFailed,
    ask,
    refresh,
    look,
    change,
    services,
    busyWhile,
  } = tools;
  const post = (action: string, body?: object) => tell(unitPath(unitId, action), body);
  let isChangingStatus = false;
  let trackingEnds: Promise<unknown> = Promise.resolve();
  /** Whether the workday's summary has been shown. */
  let isOver = false;
  /**
   * Whether this screen has seen the unit at work. If it hasn't, an old notification led here after
   * the workday had ended, and the guidance may belong to another unit.
   */
  let wasAtWork = false;

  /**
   * Sends an action to the service. Resolves to false if it has to be saved on the phone for later.
   * Rejects if the service refuses it.
   */
  async function tellNow(call: () => Promise<unknown>): Promise<boolean> {
    if (!get().online) return false;
    try {
      await call();
      return true;
    } catch (failure) {
      if (mayPassLater(failure)) return false;
      throw failure;
    }
  }

  async function tellLater(kind: OfflineKind, payload: object) {
    set({ pendingChanges: await enqueueOffline(kind, unitId, payload) });
  }

  function showStatus(status: DriverUnit['status']) {
    const { operation } = get();
    if (operation) change({ operation: { ...operation, unit: { ...operation.unit, status } } });
  }

  async function pauseOrResume(): Promise<void> {
    const { operation } = get();
    if (!unitId || !operation || isChangingStatus) return;
    isChangingStatus = true;
    const resumes = operation.unit.status === 'PAUSED';
    const kind = resumes ? 'RESUME' : 'PAUSE';
    await busyWhile(async () => {
      await trackingEnds;
      // Do this before the unit goes online. Otherwise passengers could wait for a vehicle that
      // they can't see.
      if (resumes) await services.prepareTracking();
      const isTold = await tellNow(() =>
        resumes ? withTerms('DRIVER_TERMS', () => post('resume')) : post('pause'),
      ).catch(async (refusal) => {
        // End the position updates that were started for resuming, since the unit stays on its
        // break.
        if (resumes) await services.endTrackingOf('').catch(() => undefined);
        throw refusal;
      });
      if (!isTold) await tellLater(kind, {});
      showStatus(resumes ? 'ACTIVE' : 'PAUSED');
      // Continue during a break while there are passengers, so that they can see where the vehicle
      // is.
      const isAwaited = activePassengers(get()).length > 0;
      const tracking = resumes
        ? services.startTracking(unitId)
        : isAwaited
          ? Promise.resolve()
          : services.stopTracking();
      const trackingIssue = await tracking.then(
        () => '',
        (failure) => messageOf(failure),
      );
      showAtHome(unitId, resumes ? 'ACTIVE' : 'PAUSED');
      if (isTold) {
        if (trackingIssue) sayFailed(trackingIssue);
        await look();
      } else {
        const what = resumes ? 'Reanudación' : 'Pausa';
        say(`${what} guardada. Se sincronizará al recuperar conexión.`);
      }
    }).catch((refusal) => sayFailed(messageOf(refusal)));
    isChangingStatus = false;
  }

  /** During a break, stops sending the unit's position once the last passenger has left. */
  function followBreak(): () => void {
    let wasAwaited = false;
    return follow(
      store,
      (state) =>
        state.operation?.unit.status === 'PAUSED' ? activePassengers(state).length > 0 : null,
      (isAwaited) => {
        if (wasAwaited && isAwaited === false) {
          trackingEnds = services.stopTracking().catch(() => undefined);
        }
        wasAwaited = isAwaited === true;
      },
    );
  }

  async function toggleManualFull(): Promise<void> {
    const { journey, busy } = get();
    if (!unitId || !journey || busy) return;
    const manualFull = !journey.manualFull;
    const isSure =
      !manualFull ||
      (await ask({
        title: 'Unidad llena',
        message:
          'No recibirás nuevas solicitudes mientras la unidad esté marcada como llena y las recomendaciones reservadas se liberarán para otros conductores.',
        confirmText: 'Marcar llena',
        destructive: true,
      }));
    if (!isSure || get().busy) return;
    await busyWhile(async () => {
      if (!get().online) {
        throw new Error('Necesitas conexión para cambiar la disponibilidad de puestos.');
      }
      const answer = await setKeltoManualFull(unitId, manualFull);
      const now = get().journey ?? journey;
      change({
        journey: {
          ...now,
          manualFull: answer?.manualFull ?? manualFull,
          availableSeats: answer?.seatsAvailable ?? (manualFull ? 0 : now.availableSeats),
          rawSeatsAvailable: answer?.rawSeatsAvailable ?? now.rawSeatsAvailable,
          capacityState: answer?.capacityState ?? now.capacityState,
        },
      });
      haptics.impact();
      say(manualFull ? SEATS_CLOSED : seatsOpen());
      await look();
    }).catch((failure) => sayFailed(messageOf(failure, 'No pudimos actualizar la capacidad.')));
  }

  const seatsOpen = () =>
    `Cupos habilitados. ${get().autopilot ? 'Autopiloto activo.' : 'Modo manual activo.'}`;

  /**
   * The message about a full unit stays until the driver has read it. At the end of the line, the
   * service opens the seats again, so the message must change.
   */
  const followSeats = () =>
    follow(
      store,
      ({ journey }) => journey?.manualFull,
      (isFull) => {
        if (isFull === false && get().toast?.text === SEATS_CLOSED) say(seatsOpen());
      },
    );

  async function confirmStop(): Promise<void> {
    if (get().busy) return;
    const isSure = await ask({
      title: 'Finalizar jornada',
      message: 'La unidad quedará fuera de línea.',
      confirmText: 'Finalizar',
      destructive: true,
    });
    if (isSure) await stop();
  }

  async function stop(): Promise<void> {
    if (!unitId) return;
    await busyWhile(async () => {
      if (!get().online) throw new Error('Necesitas conexión para finalizar la jornada.');
      await finish(endDay(unitId));
      haptics.success();
    }).catch((failure) => {
      sayFailed(messageOf(failure, 'No pudimos finalizar la jornada.'));
      haptics.error();
      // The workday may have ended all the same. The refresh will show it.
      void refresh();
    });
  }

  async function finish(end: ReturnType<typeof endDay>): Promise<void> {
    const answer = await end;
    if (isOver) return;
    isOver = true;
    const { operation } = get();
    change({
      operation: operation && { ...operation, unit: { ...operation.unit, status: 'OFFLINE' } },
      journey: null,
      candidates: [],
      bundle: null,
      guidance: null,
      toast: null,
      // Always set a summary. Without it, there would be no way out of the screen once the workday
      // is over.
      summary: answer?.summary ?? {},
    });
    showAtHome(unitId, 'OFFLINE');
    // The home below this screen still has the earnings from before the workday. Load them while
    // the driver reads the summary.
    void driverQueries.invalidateQueries({ queryKey: driverKeys.finance });
    // The workday is over, even if the phone can't finish all of this.
    await Promise.allSettled([
      services.endTrackingOf(unitId),
      ...(wasAtWork ? [services.endGuidance(), clearStoredWorkZone()] : []),
    ]);
  }

  /**
   * Loads the summary of a workday that is over. The same call would end the next workday, which
   * another device may have started while this one had no connection. So read the unit first, and
   * don't repeat the call.
   */
  async function learnSummary(): Promise<void> {
    if (isOver) return;
    const { unit } = await read<UnitOperation>(unitPath(unitId, 'operation'));
    if (unit.status === 'OFFLINE') await finish(tell(unitPath(unitId, 'stop')));
  }

  /**
   * Loads the summary of a workday that ended on another device, or whose end was never confirmed.
   */
  const followEnd = () =>
    follow(
      store,
      ({ operation }) => operation?.unit.status,
      (status) => {
        if (status === 'ACTIVE' || status === 'PAUSED') {
          wasAtWork = true;
          // Another device has started the next workday.
          if (isOver) set({ summary: null });
          isOver = false;
        }
        if (status !== 'OFFLINE') return undefined;
        const learn = () => void learnSummary().catch(() => undefined);
        learn();
        const timer = setInterval(learn, ASK_AGAIN_MS);
        return () => clearInterval(timer);
      },
    );

  const followMissingJourney = () =>
    follow(
      store,
      ({ operation, journey }) => operation?.unit.status === 'ACTIVE' && journey === null,
      (isMissing) => {
        const { operation } = get();
        return isMissing && operation ? mendMissingJourney(operation.unit, refresh) : undefined;
      },
    );

  async function reportIncident(): Promise<void> {
    if (!unitId || get().busy) return;
    const { incidentType, incidentNote } = get();
    const report = incidentReport(incidentType, incidentNote, displayPosition(get()));
    await busyWhile(async () => {
      const isTold = await tellNow(() => post('incidents', report));
      if (isTold) haptics.success();
      else await tellLater('INCIDENT', report);
      set({ sheet: null, incidentNote: '' });
      say(
        isTold
          ? 'Incidencia enviada a Administración.'
          : 'Incidencia guardada. Se enviará cuando vuelva internet.',
      );
      if (isTold) void refresh();
    }).catch((refusal) => sayFailed(messageOf(refusal)));
  }

  async function toggleAutopilot(): Promise<void> {
    const { autopilotIsKnown, autopilot: was, bundle } = get();
    if (!autopilotIsKnown) return;
    const autopilot = !was;
    change({ autopilot, bundle: autopilot ? bundle : null });
    haptics.selection();
    say(
      autopilot
        ? 'Autopiloto activado. Kelto optimizará las mejores solicitudes; tú sigues aceptando cada viaje.'
        : 'Modo manual activado. Verás solicitudes compatibles para decidir una por una.',
    );
    await setKeltoAutopilotEnabled(autopilot, userId);
  }

  return {
    followBreak,
    followEnd,
    followMissingJourney,
    followSeats,
    pauseOrResume,
    toggleManualFull,
    confirmStop,
    reportIncident,
    toggleAutopilot,
  };
}

/**
 * Whether the action may work later, because there is no connection or the service can't take it
 * now. Any other failure is a refusal, which would come again.
 */
function mayPassLater(failure: unknown): boolean {
  if (!(failure instanceof ApiError)) return ambiguousMatchingFailure(failure);
  return [0, 408, 429].includes(failure.status) || failure.status >= 500;
}
