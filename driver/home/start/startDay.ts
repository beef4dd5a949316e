import { isRefusal } from '@/core/api/ambiguousFailure';
import { TrackingRefused } from '@/core/location/driverTracking';
import { messageOf } from '@/core/tools/useAction';
import type { DialogAction, showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import type { Fix } from '@/device/location/types';
import type { DriverUnit } from '@/domain/units';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import type { Section } from '@/driver/home/work/homeStore';
import { offeredSeats } from '@/driver/journey/missingJourney';
import type { WorkZone } from '@/driver/journey/workZones';

import { NO_DIRECTIONS, TELL_NO_UNIT } from './missing';

/** What a workday starts with, as the home shows it. */
export interface DayPlan {
  unit: DriverUnit | null;
  trayecto: Trayecto | null;
  direction: WorkZone | null;
  hasPhoto: boolean;
  /** Both directions of the trayecto are authorised. */
  isTrayectoOpen: boolean;
}

/** Everything that the start of a workday needs from the home, the phone and the service. */
export interface StartServices {
  show(section: Section): void;
  tell: typeof showKeltoAlert;
  ask: typeof showKeltoActions;
  chooseDirection(trayecto: Trayecto): Promise<void>;
  /** False if alerts can't reach the driver, who has then been told why. */
  ensureAlerts(): Promise<boolean>;
  setBusy(busy: boolean): void;
  /** Rejects with what the driver has to allow. `stopTracking` ends what this starts. */
  prepareTracking(): Promise<void>;
  currentFix(): Promise<Fix>;
  startUnit(unitId: string, trayectoId: string, fix: Fix): Promise<unknown>;
  startJourney(unitId: string, zone: WorkZone, seats: number, air: boolean): Promise<unknown>;
  startTracking(unitId: string): Promise<unknown>;
  stopJourney(unitId: string): Promise<unknown>;
  stopUnit(unitId: string): Promise<unknown>;
  stopTracking(): Promise<unknown>;
  announce(title: string, body: string): Promise<unknown>;
  feel(outcome: 'success' | 'error'): void;
  /** Never rejects. */
  loadAccount(): Promise<void>;
  wait(ms: number): Promise<void>;
  openSettings(): Promise<void>;
}

/**
 * Puts a unit online. First checks everything that may be missing, then runs the steps. If one
 * fails, the earlier ones are undone, so that no unit is left running without its journey.
 */
export async function startDay(plan: DayPlan, services: StartServices): Promise<void> {
  const { unit, trayecto, direction } = plan;
  if (!unit) {
    return services.tell(TELL_NO_UNIT);
  }
  if (!trayecto) {
    return services.tell({
      title: 'Trayecto autorizado requerido',
      message: 'Elige un trayecto habilitado antes de iniciar una jornada.',
      tone: 'warning',
      icon: 'git-network-outline',
    });
  }
  if (!plan.hasPhoto) {
    services.show('perfil');
    return services.tell({
      title: 'Foto de perfil requerida',
      message:
        'Agrega una foto de perfil antes de comenzar a operar. Los pasajeros deben poder identificarte.',
      tone: 'warning',
      icon: 'person-circle-outline',
    });
  }
  if (!plan.isTrayectoOpen) {
    await services.tell(NO_DIRECTIONS);
    return services.show('zonas');
  }
  if (!direction?.remote) return services.chooseDirection(trayecto);
  if (!(await services.ensureAlerts())) return;
  const air = unit.hasAirConditioning ? await askForAir(services) : false;
  if (air === null) return;

  const begun = { unit: false, journey: false };
  async function begin(what: keyof typeof begun, step: () => Promise<unknown>) {
    try {
      await step();
      begun[what] = true;
    } catch (failure) {
      begun[what] = !isRefusal(failure);
      throw failure;
    }
  }

  services.setBusy(true);
  try {
    await services.prepareTracking();
    const fix = await services.currentFix();
    await begin('unit', () => services.startUnit(unit.id, trayecto.id, fix));
    await begin('journey', () =>
      services.startJourney(unit.id, direction, offeredSeats(unit), air),
    );
    await services.startTracking(unit.id);
    services.feel('success');
    const text = `Trayecto activo: hacia ${direction.name}.`;
    await services.announce('Kelto activo', text).catch(() => undefined);
    await services.loadAccount();
  } catch (failure) {
    services.feel('error');
    // Without a connection, this takes longer than the start did. So tell the driver at once.
    const isTakenBack = takeBack(unit.id, begun, services);
    await explain(failure, services, isTakenBack);
    await isTakenBack;
  } finally {
    services.setBusy(false);
  }
}

/** Never rejects. */
async function takeBack(
  unitId: string,
  begun: { unit: boolean; journey: boolean },
  services: StartServices,
): Promise<void> {
  if (begun.journey) await services.stopJourney(unitId).catch(() => undefined);
  if (begun.unit) await stopForSure(unitId, services);
  await services.stopTracking().catch(() => undefined);
  void services.loadAccount();
}

async function explain(
  failure: unknown,
  services: StartServices,
  isTakenBack: Promise<void>,
): Promise<void> {
  const problem = {
    title: 'No pudimos iniciar la jornada',
    message: messageOf(failure, 'Inténtalo nuevamente.'),
    tone: 'danger',
    icon: 'alert-circle-outline',
  } as const;
  if (!(failure instanceof TrackingRefused)) return services.tell(problem);
  const answer = await services.ask({
    ...problem,
    actions: [
      { id: 'settings', text: 'Abrir ajustes', icon: 'settings-outline', role: 'primary' },
      { id: 'close', text: 'Entendido', role: 'secondary' },
    ],
  });
  if (answer !== 'settings') return;
  // Open the settings last, since a phone may suspend an app that its user leaves.
  await isTakenBack;
  await services.openSettings().catch(() => undefined);
}

const PAUSES_MS = [1000, 2000];

/** Tries several times, since the start has often failed because of a short loss of connection. */
async function stopForSure(unitId: string, { stopUnit, wait }: StartServices): Promise<void> {
  for (const pause of [...PAUSES_MS, 0]) {
    const failure = await stopUnit(unitId).then(
      () => null,
      (reason: unknown) => reason ?? new Error(),
    );
    if (!failure || isRefusal(failure)) return;
    await wait(pause);
  }
}

const AIR_ANSWERS: DialogAction[] = [
  { id: 'air', text: 'Sí, ofrecer aire', icon: 'snow-outline', role: 'primary' },
  { id: 'no-air', text: 'Operar sin aire', icon: 'car-outline', role: 'secondary' },
  { id: 'cancel', text: 'Cancelar', icon: 'close-outline', role: 'secondary' },
];

/** Returns null if the driver has cancelled. */
async function askForAir({ ask }: Pick<StartServices, 'ask'>): Promise<boolean | null> {
  const answer = await ask({
    title: 'Confort de esta jornada',
    message:
      '¿Ofrecerás aire acondicionado? KELTO respetará la preferencia y el precio que confirmó cada pasajero.',
    icon: 'snow-outline',
    actions: AIR_ANSWERS,
  });
  if (answer === 'air') return true;
  return answer === 'no-air' ? false : null;
}
