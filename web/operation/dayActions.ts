import { isRefusal } from '@/core/api/ambiguousFailure';
import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { settled } from '@/core/api/settled';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import type { Reading } from '@/core/location/watchReadings';
import { withTerms } from '@/core/session/terms';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoConfirm } from '@/core/ui/dialogs';
import type { KeltoJourney } from '@/domain/journeys';
import type { DriverUnit } from '@/domain/units';
import { trayectoSelectionPolicy } from '@/driver/dispatch/trayectos/coverage';
import { trayectoDirectionChoices } from '@/driver/dispatch/trayectos/directions';
import { loadTrayectosOperativos } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { type DriverProfile, unitsOf, usableUnits } from '@/driver/home/driverProfile';
import { driverPhotoUrl } from '@/driver/home/profile/photoAddress';
import { endDay } from '@/driver/journey/endDay';
import { startKeltoJourney } from '@/driver/journey/journeyInterface';
import { offeredSeats } from '@/driver/journey/missingJourney';
import { motionSummary } from '@/driver/journey/motionTexts';
import { unitPath } from '@/driver/journey/unitPath';
import { clearStoredWorkZone, loadWorkZones, type WorkZone } from '@/driver/journey/workZones';

import {
  chosenDirection,
  chosenTrayecto,
  chosenUnit,
  hasPassengers,
  isInControl,
  isLeft,
  isTrayectoAllowed,
} from './figures';
import type { Frame } from './frame';
import type { Sender } from './position';
import { inTime, readUnit } from './refresh';
import { isFresh, validWebFix } from './rules';
import { forgetSession, forgetStart, rememberStart, saveSession, tryStorage } from './session';
import type { Driver } from './setup';

type UnitNow = Awaited<ReturnType<typeof readUnit>>;

/** The actions of a workday, from its start to its end. */
export function createDayActions(frame: Frame, sender: Sender, driver: Driver) {
  const { get, set, say, run, verify } = frame;

  const goodFix = (): Reading | null => {
    const { fix } = get();
    return validWebFix(fix, serviceNow()) ? fix : null;
  };

  /** Loads the driver's current record. Rejects unless the chosen unit can start working. */
  async function readyDriver(refusal: string, atWork: string) {
    const profile = await inTime(read<DriverProfile | null>('/driver/me'));
    const unit = usableUnits(profile).find(({ id }) => id === get().unitId);
    if (!profile?.approved || !unit) throw new Error(refusal);
    if (unitsOf(profile).some(isAtWork)) throw new Error(atWork);
    return { profile, unit };
  }

  /** Loads the chosen direction again. Rejects if it can't be used any more. */
  async function freshDirection(city: string | null | undefined, zoneId: string) {
    const [zones, trayectos] = await Promise.all([
      loadWorkZones(city, true),
      loadTrayectosOperativos(),
    ]);
    const trayecto = trayectos.find(({ id }) => id === get().routeId);
    const choice = trayectoDirectionChoices(trayecto, zones).find(
      ({ zone }) => zone?.id === zoneId,
    );
    if (!choice?.zone?.remote || !trayectoSelectionPolicy(trayecto, trayectos, zones).allowed) {
      throw new Error('La cobertura cambió. Actualiza los trayectos.');
    }
    return { zone: choice.zone, isReturn: choice.id === 'RETURN' };
  }

  async function start(): Promise<void> {
    const { unitId, routeId, mapReady } = get();
    const direction = chosenDirection(get())?.zone;
    const isChosen = unitId && chosenTrayecto(get()) && direction?.remote;
    if (!isChosen || !isTrayectoAllowed(get()) || !goodFix() || !mapReady) {
      throw new Error('Selecciona un trayecto válido y permite GPS preciso antes de iniciar.');
    }
    const refusal = 'Se requiere conductor aprobado, vehículo y foto de perfil.';
    const { profile, unit } = await readyDriver(
      refusal,
      'Ya tienes una unidad activa o pausada. Finaliza la jornada anterior antes de iniciar otra.',
    );
    if (!driver.hasPhoto && !driverPhotoUrl(profile)) throw new Error(refusal);
    const { zone, isReturn } = await freshDirection(profile.city, direction.id);

    const isSure = await showKeltoConfirm({
      title: 'Iniciar operación web',
      message:
        'Mantén KELTO abierto y no operes esta unidad desde otro dispositivo. La ubicación se enviará solo mientras la pantalla esté visible.',
      confirmText: 'Iniciar jornada',
    });
    if (!isSure) return;
    const changed = 'Otra jornada está activa o el perfil cambió.';
    await readyDriver(changed, changed);
    const fix = goodFix();
    if (!fix || !isInControl(get())) throw new Error('Se perdió el GPS o la conexión.');

    await tryStorage(driver.owner, unitId);
    await startUnit({ routeId, direction: isReturn ? 'VUELTA' : 'IDA', ...fix });
    await startJourney(zone, unit).catch((failure) => {
      throw new Error(
        `La unidad pudo quedar activa sin recorrido. Actualiza y finaliza la jornada si no se creó el recorrido. ${messageOf(failure)}`,
      );
    });
    say('Jornada iniciada. Esperando confirmación del GPS.');
  }

  /**
   * Starts the workday. The call is sent again if its answer was lost, since a running workday
   * returns the same session.
   */
  async function startUnit(body: object): Promise<void> {
    const { unitId } = get();
    const answer = await withTerms('DRIVER_TERMS', async () => {
      await rememberStart(driver.owner, unitId);
      return insist<{ session?: { id?: string } } | null>(unitPath(unitId, 'start'), body);
    }).catch(async (failure) => {
      if (isRefusal(failure)) await forgetStart(driver.owner, unitId);
      throw failure;
    });
    const id = answer?.session?.id;
    if (!id) {
      throw new Error(
        'No pudimos confirmar el inicio de la jornada. Actualiza antes de intentarlo otra vez.',
      );
    }
    await saveSession(driver.owner, unitId, id);
  }

  /**
   * For `settled`: reads the unit to find out whether the action was done. If it was, the result is
   * null, since there is no answer.
   */
  const unitWhere = (isDone: (now: UnitNow) => boolean) => async () =>
    isDone(await readUnit(driver.owner, get().unitId)) ? null : undefined;

  const startJourney = (zone: WorkZone, unit: DriverUnit) =>
    settled<KeltoJourney | null>(
      startKeltoJourney(
        get().unitId,
        zone,
        offeredSeats(unit),
        unit.hasAirConditioning && get().airConditioning,
      ),
      unitWhere(({ journey }) => journey?.status === 'ACTIVE'),
    );

  /**
   * Pauses or resumes the workday. The call is sent again if its answer was lost, since a second
   * time changes nothing.
   */
  const setStatus = (action: 'pause' | 'resume') =>
    settled(
      insist(unitPath(get().unitId, action)),
      unitWhere(
        ({ operation }) => operation.unit.status === (action === 'pause' ? 'PAUSED' : 'ACTIVE'),
      ),
    );

  async function pause(): Promise<void> {
    const { journey } = await verify({ isStrict: false });
    if (hasPassengers(journey)) throw new Error('Completa los viajes activos antes de pausar.');
    await setStatus('pause');
    say('Jornada pausada.');
  }

  async function resume(): Promise<void> {
    await verify({ isStrict: false });
    if (!goodFix() || !get().mapReady) throw new Error('Activa GPS preciso antes de reanudar.');
    await withTerms('DRIVER_TERMS', () => setStatus('resume'));
  }

  /** Starts the missing journey of a unit that is already at work. */
  async function recoverJourney(): Promise<void> {
    const { operation, journey } = await verify({ isStrict: false });
    if (journey || operation.unit.status !== 'ACTIVE') {
      throw new Error('La jornada cambió. Actualiza el estado.');
    }
    const direction: WorkZone | null | undefined = chosenDirection(get())?.zone;
    if (!goodFix() || !get().mapReady || !direction?.remote || !isTrayectoAllowed(get())) {
      throw new Error('Selecciona el sentido y espera GPS y mapa antes de recuperar.');
    }
    const { routeId, publishedAt } = get();
    if (operation.unit.route?.id !== routeId) {
      throw new Error('Selecciona el trayecto con el que iniciaste la unidad.');
    }
    if (!isFresh(publishedAt, serviceNow()) && !(await sender.post())) {
      throw new Error('El GPS aún no fue aceptado. Reintenta con una nueva ubicación.');
    }
    await startJourney(direction, chosenUnit(get()) ?? operation.unit);
    say('Recorrido recuperado.');
  }

  /**
   * Ends the workday. If another device started it, or this browser before it lost its stored data,
   * that works only once the workday seems abandoned.
   */
  async function end(): Promise<void> {
    const { unitId } = get();
    const left = isLeft(get()) ? await readUnit(driver.owner, unitId) : null;
    const { operation, journey } =
      left && isLeft({ ...left, nowMs: serviceNow() }) ? left : await verify({ isStrict: false });
    if (hasPassengers(journey)) throw new Error('Todavía tienes pasajeros activos.');
    const answer = await settled(
      endDay(unitId),
      unitWhere(({ operation: { unit } }) => !isAtWork(unit)),
    );
    if (operation.session) await forgetSession(driver.owner, unitId, operation.session.id);
    // Don't leave this to the next refresh. The driver may leave the page before it, and the home
    // would keep the direction.
    await clearStoredWorkZone().catch(() => undefined);
    // Load the day's earnings for the home, which is below this page.
    void driverQueries.invalidateQueries({ queryKey: driverKeys.finance });
    set({ gpsRequested: false });
    const motion = answer?.summary?.keltoMotion;
    say(
      motion?.trustedSamples
        ? `Jornada finalizada · ${motionSummary(motion)}`
        : 'Jornada finalizada.',
    );
  }

  return {
    start: () => run({ act: start }),
    pause: () => run({ act: pause }),
    resume: () => run({ act: resume }),
    recoverJourney: () => run({ act: recoverJourney }),
    end: () =>
      run({
        agrees: () =>
          showKeltoConfirm({
            title: 'Finalizar jornada',
            message:
              'La unidad dejará de recibir pasajeros. Debes completar los viajes activos antes de finalizar.',
            confirmText: 'Finalizar',
          }),
        act: end,
      }),
  };
}
