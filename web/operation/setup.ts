import { isRefusal } from '@/core/api/ambiguousFailure';
import { read } from '@/core/api/read';
import { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import { getKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { loadTrayectosOperativos, type Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { isAtWork } from '@/driver/dispatch/unitStatus';
import type { DriverProfile } from '@/driver/home/driverProfile';
import { driverPhotoUrl } from '@/driver/home/profile/photoAddress';
import { openDirections } from '@/driver/home/work/choices';
import { loadWorkZones } from '@/driver/journey/workZones';
import { selectUnit } from '@/web/home/selectUnit';

import { chosenUnit, isRunning } from './figures';
import { inTime } from './refresh';
import { OF_UNIT, type WebState, type WebStore } from './state';

const AGAIN_MS = 5000;

/** What the driver has already chosen on the home. */
export interface SetupRequest {
  unitId?: string;
  routeId?: string;
  zoneId?: string;
}

export interface Driver {
  owner: string;
  /** Whether the account has a photo, which counts as much as the driver's own. */
  hasPhoto: boolean;
}

/** What a workday starts with: unit, trayecto, direction and air conditioning. */
export function createSetup(store: WebStore, driver: Driver, request: SetupRequest) {
  const { getState: get, setState: set } = store;
  const looks = createNewest();
  /** The unit that the driver has chosen here, or else on the home. */
  let wantedUnitId = request.unitId ?? '';
  let isChoosing = false;
  let next: ReturnType<typeof setTimeout> | undefined;

  /** Switches to another unit, and removes everything that belongs to the last one. */
  function turnTo(unitId: string) {
    if (unitId !== get().unitId) set({ ...OF_UNIT, unitId });
  }

  function load(): Promise<void> {
    set({ loading: true, message: '' });
    return look();
  }

  /**
   * Loads everything. Until the driver's record arrives, the screen stays as it is, with its
   * buttons.
   */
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
      turnTo(selectUnit(profile, wantedUnitId)?.id ?? '');
      if (!profile?.approved) return;
      const autopilot = await getKeltoAutopilotEnabled(driver.owner).catch(() => get().autopilot);
      if (!isNewest()) return;
      set({ autopilot });
      await loadWays(profile, isNewest);
    } catch (failure) {
      if (!isNewest()) return;
      set({ message: messageOf(failure) });
      // Passengers may be aboard, so keep trying until the workday has been loaded.
      if (!get().profile && !isRefusal(failure)) next = setTimeout(() => void look(), AGAIN_MS);
    } finally {
      if (isNewest()) set({ loading: false });
    }
  }

  /**
   * Loads the trayectos and directions. If that fails, it tries again in silence. Meanwhile, the
   * driver can continue choosing, and their choices stay. `told` is the last message about this.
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
    // Load again what is missing. The message disappears when the connection returns, and by then
    // there must be something to choose from.
    const isMissing = [zones, trayectos].some(
      (answer) => answer.status === 'rejected' && !isRefusal(answer.reason),
    );
    if (isMissing) next = setTimeout(() => void loadWays(profile, isWanted, problem), AGAIN_MS);
  }

  /** What the driver has chosen here, or else on the home. */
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
    const asked =
      isAsked &&
      openDirections(trayecto, known.zones).find(({ zone }) => zone.id === request.zoneId);
    return { routeId: trayecto?.id ?? '', zoneId: zoneId || (asked ? asked.zone.id : '') };
  }

  /** Chooses a trayecto together with the direction in which the workday starts. */
  async function chooseTrayecto(trayecto: Trayecto): Promise<void> {
    if (isRunning(get()) || get().busy || isChoosing) return;
    isChoosing = true;
    try {
      const choices = openDirections(trayecto, get().zones);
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
          ...choices.map(({ name, zone }) => ({
            id: zone.id,
            text: `Hacia ${zone.name || name}`,
            role: 'primary' as const,
          })),
          { id: 'cancel', text: 'Cancelar', role: 'secondary' },
        ],
      });
      if (choices.some(({ zone }) => zone.id === answer)) {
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
    /**
     * Turning this off and on again makes the page start over with the position and with keeping
     * the screen on.
     */
    askForPosition() {
      const { trayectos, zones } = get();
      // The result of the last action, such as "Jornada pausada.", would hide why there is no
      // position. But keep the message about trayectos or directions that couldn't be loaded.
      const isLoaded = trayectos.length > 0 && zones.length > 0;
      set({ gpsRequested: false, ...(isLoaded && { message: '' }) });
      set({ gpsRequested: true });
    },
    leave() {
      looks.drop();
      clearTimeout(next);
    },
  };
}
