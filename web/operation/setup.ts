import { isRefusal } from '@/core/api/ambiguousFailure';
import { read } from '@/core/api/read';
import { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import { getKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { trayectoDirectionChoices } from '@/driver/dispatch/trayectos/directions';
import { loadTrayectosOperativos, type Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import { type DriverProfile, unitsOf } from '@/driver/home/driverProfile';
import { driverPhotoUrl } from '@/driver/home/profile/photoAddress';
import { loadWorkZones } from '@/driver/journey/workZones';

import { chosenUnit, isRunning, usableUnits } from './figures';
import { inTime } from './refresh';
import { OF_UNIT, type WebState, type WebStore } from './state';

const AGAIN_MS = 5000;

/** What the home has chosen already. */
export interface SetupRequest {
  unitId?: string;
  routeId?: string;
  zoneId?: string;
}

export interface Driver {
  owner: string;
  /** The account's own photo serves as well as the driver's. */
  hasPhoto: boolean;
}

/** What a day begins with: unit, trayecto, direction and air. */
export function createSetup(store: WebStore, driver: Driver, request: SetupRequest) {
  const { getState: get, setState: set } = store;
  const looks = createNewest();
  /** What the driver chooses here counts more than what the home had. */
  let wantedUnitId = request.unitId;
  let isChoosing = false;
  let next: ReturnType<typeof setTimeout> | undefined;

  /** Another unit has another day: nothing of the last one stays. */
  function turnTo(unitId: string) {
    if (unitId !== get().unitId) set({ ...OF_UNIT, unitId });
  }

  function load(): Promise<void> {
    set({ loading: true, message: '' });
    return look();
  }

  /** Until the driver's record has come, what is on the screen stays, with its buttons. */
  async function look(): Promise<void> {
    clearTimeout(next);
    const isNewest = looks.start();
    try {
      const profile = await inTime(read<DriverProfile | null>('/driver/me'));
      if (!isNewest()) return;
      set({
        loading: true,
        message: '',
        profile,
        hasPhoto: driver.hasPhoto || driverPhotoUrl(profile) !== '',
        trayectos: [],
        zones: [],
        zoneId: '',
        routeId: '',
      });
      const usable = usableUnits({ profile });
      const unit =
        unitsOf(profile).find(isAtWork) ??
        usable.find(({ id }) => id === wantedUnitId) ??
        usable[0];
      turnTo(unit?.id ?? '');
      if (!profile?.approved) return;
      const autopilot = await getKeltoAutopilotEnabled(driver.owner).catch(() => get().autopilot);
      if (!isNewest()) return;
      set({ autopilot });
      await loadWays(profile, isNewest);
    } catch (failure) {
      if (!isNewest()) return;
      set({ message: messageOf(failure) });
      // Passengers may be aboard: a day that could not be read comes back without a tap.
      if (!get().profile && !isRefusal(failure)) next = setTimeout(() => void look(), AGAIN_MS);
    } finally {
      if (isNewest()) set({ loading: false });
    }
  }

  /**
   * What can't be read is asked for again by itself, in silence: the driver goes on choosing meanwhile, and
   * what they have chosen stays. `told` is what was said about it last.
   */
  async function loadWays(
    profile: DriverProfile,
    isWanted: () => boolean,
    told = '',
  ): Promise<void> {
    const had = get();
    const [trayectos, zones] = await Promise.allSettled([
      had.trayectos.length > 0 ? had.trayectos : loadTrayectosOperativos(),
      had.zones.length > 0 ? had.zones : loadWorkZones(profile.city, true),
    ]);
    if (!isWanted()) return;
    const known = {
      trayectos: trayectos.status === 'fulfilled' ? trayectos.value : [],
      zones: zones.status === 'fulfilled' ? zones.value.filter(({ remote }) => remote) : [],
    };
    const problem =
      (zones.status === 'rejected' && `Zonas operativas: ${messageOf(zones.reason)}`) ||
      (trayectos.status === 'rejected' && `Trayecto: ${messageOf(trayectos.reason)}`) ||
      '';
    set({
      ...known,
      ...choiceAmong(known, profile),
      ...(get().message === told && { message: problem }),
    });
    // What is missing is read again: the message disappears when the connection returns, and then there has
    // to be something to choose from.
    const isMissing = [zones, trayectos].some(
      (answer) => answer.status === 'rejected' && !isRefusal(answer.reason),
    );
    if (isMissing) next = setTimeout(() => void loadWays(profile, isWanted, problem), AGAIN_MS);
  }

  /** What the driver has chosen, else what the home has. */
  function choiceAmong(
    known: Pick<WebState, 'trayectos' | 'zones'>,
    { requestedRouteId }: DriverProfile,
  ) {
    const { routeId, zoneId } = get();
    const unit = chosenUnit(get());
    const running = isAtWork(unit) ? unit : null;
    const wanted = running ? running.route?.id : routeId || (request.routeId ?? requestedRouteId);
    const trayecto =
      known.trayectos.find(({ id }) => id === wanted) ?? (running ? undefined : known.trayectos[0]);
    const isAsked = !running && (!request.routeId || request.routeId === trayecto?.id);
    const zone = isAsked && choicesOf(trayecto, known).find((each) => each.id === request.zoneId);
    return { routeId: trayecto?.id ?? '', zoneId: zoneId || (zone ? zone.id : '') };
  }

  /** A trayecto is never taken without the direction in which it begins. */
  async function chooseTrayecto(trayecto: Trayecto): Promise<void> {
    if (isRunning(get()) || get().busy || isChoosing) return;
    isChoosing = true;
    try {
      const choices = choicesOf(trayecto, get());
      if (choices.length === 0) {
        await showKeltoAlert({
          title: 'Sentidos no disponibles',
          message: 'Actualiza los trayectos habilitados antes de comenzar.',
          tone: 'warning',
        });
        return;
      }
      const answer = await showKeltoActions({
        title: '¿En qué sentido comienzas?',
        message: `${trayecto.name}\nEl GPS ajustará el sentido durante la jornada cuando confirme el movimiento por el corredor y no haya compromisos activos.`,
        icon: 'swap-horizontal-outline',
        actions: [
          ...choices.map(({ id, name }) => ({
            id,
            text: `Hacia ${name}`,
            role: 'primary' as const,
          })),
          { id: 'cancel', text: 'Cancelar', role: 'secondary' },
        ],
      });
      if (choices.some(({ id }) => id === answer)) {
        set({ routeId: trayecto.id, zoneId: answer ?? '' });
      }
    } finally {
      isChoosing = false;
    }
  }

  return {
    load,
    chooseTrayecto,
    chooseUnit(unitId: string) {
      wantedUnitId = unitId;
      turnTo(unitId);
      set({ airConditioning: false });
    },
    chooseDirection: (zoneId: string) => set({ zoneId }),
    toggleAir: () => set({ airConditioning: !get().airConditioning }),
    /** Switched off and on, the page begins anew with the position and the lit screen. */
    askForPosition() {
      set({ gpsRequested: false });
      set({ gpsRequested: true });
    },
    leave() {
      looks.drop();
      clearTimeout(next);
    },
  };
}

/** The directions in which a day on the trayecto can begin. */
const choicesOf = (trayecto: Trayecto | undefined, { zones }: Pick<WebState, 'zones'>) =>
  trayectoDirectionChoices(trayecto, zones).flatMap(({ name, zone }) =>
    zone?.remote && zone.enabled ? [{ id: zone.id, name: zone.name || name }] : [],
  );
