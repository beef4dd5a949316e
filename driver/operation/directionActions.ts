import { isRefusal } from '@/core/api/ambiguousFailure';
import { ApiError } from '@/core/api/errors';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import { directionChangesOf } from '@/driver/journey/figures';
import {
  changeKeltoJourneyDirection,
  setKeltoJourneyAutoDirection,
} from '@/driver/journey/journeyInterface';
import { loadWorkZones, type WorkZone } from '@/driver/journey/workZones';

import type { ActionTools } from './actionTools';

const AGAIN_MS = 5000;

/** Changes the unit's direction along its trayecto, without ending the workday. */
export function createDirectionActions(tools: ActionTools) {
  const { unitId, store, get, set, say, sayFailed, look, change } = tools;

  async function run(act: () => Promise<void>, fail: (error: unknown) => void) {
    if (!unitId || get().directionIsBusy) return;
    set({ directionIsBusy: true, toast: null });
    await act().catch(fail);
    set({ directionIsBusy: false });
  }

  async function toggleAutoDirection(): Promise<void> {
    if (!get().online) return;
    await run(
      async () => {
        await setKeltoJourneyAutoDirection(unitId, !get().journey?.autoDirectionEnabled);
        await look();
      },
      (error) => sayFailed(messageOf(error, 'No se pudo actualizar el cambio automático.')),
    );
  }

  async function changeDirection(zone: WorkZone): Promise<void> {
    if (!get().online) {
      sayFailed('Necesitas conexión para cambiar de sentido.');
      return;
    }
    await run(
      async () => {
        await changeKeltoJourneyDirection(unitId, zone);
        change({
          sheet: null,
          chosenDirection: null,
          offerSheetId: null,
          selectedCandidateId: null,
          candidates: [],
          bundle: null,
          zoneName: zone.name,
        });
        say(`Dirección actualizada: hacia ${zone.name}`);
        haptics.success();
        await look();
      },
      (error) => tools.complain(error, 'No se pudo cambiar de sentido.'),
    );
  }

  /**
   * Loads the directions when the sheet opens, and again when anything changes that the choice
   * depends on.
   */
  const followChoices = () =>
    follow(
      store,
      ({ sheet, journey, operation }) =>
        [
          sheet === 'direction',
          journey?.corridorId,
          journey?.workZone?.id,
          operation?.unit.route?.id,
        ] as const,
      ([isOpen]) => {
        set({ directionChoices: [], chosenDirection: null, directionsAreLoading: isOpen });
        if (!isOpen) return undefined;
        let isWanted = true;
        let timer: ReturnType<typeof setTimeout> | undefined;

        async function load(isFirst: boolean) {
          try {
            const zones = await loadWorkZones(undefined, true);
            if (!isWanted) return;
            const directionChoices = directionChangesOf({ ...get(), zones });
            set({ directionChoices, directionsAreLoading: false });
          } catch (error) {
            if (!isWanted) return;
            if (isFirst) sayFailed(messageOf(error, 'No se pudieron cargar los sentidos'));
            // If the service didn't refuse the call, there may still be another direction, so try
            // again later.
            const isUnknown = error instanceof ApiError && !isRefusal(error);
            if (isUnknown) timer = setTimeout(() => void load(false), AGAIN_MS);
            else set({ directionsAreLoading: false });
          }
        }

        void load(true);
        return () => {
          isWanted = false;
          clearTimeout(timer);
        };
      },
    );

  return {
    toggleAutoDirection,
    changeDirection,
    chooseDirection: (chosenDirection: WorkZone) => set({ chosenDirection }),
    followChoices,
  };
}
