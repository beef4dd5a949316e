/*
 * Turns the home's data into the state of the slide: which action a completed slide runs, whether
 * it is locked, and which words name the missing piece. The action and the blocker dialog get the
 * same `data` and `home`, so both work with what this render showed.
 */
import { useStore } from 'zustand';

import { Requirement } from '@/driver/home/dashboard/Requirement';
import { SlideAction } from '@/driver/home/slide/SlideAction';
import type { ConnectProps } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { showConnectionBlocker } from './connectionBlocker';
import { resume, start, stop } from './workday';

/** The slide that puts the unit online, and what is still missing for that. */
export function ConnectSlide({ data, home }: ConnectProps) {
  const busy = useStore(home, (state) => state.busy);
  const { online, paused, accountError, driver, unit, photo, trayecto, direction } = data;
  // Counts only for a start. A unit that is online or paused can be stopped or resumed without
  // these.
  const isReady = Boolean(unit && photo && trayecto && driver?.approved && direction);
  const act = online ? stop : paused ? resume : start;
  // While the lists load, a trayecto may seem to be missing only because it hasn't arrived, so no
  // dialog opens yet.
  const mayAsk = !online && !paused && !busy && !accountError && !data.areListsLoading;
  return (
    <>
      <SlideAction
        connected={online}
        paused={paused}
        disabled={busy || accountError !== '' || !driver || (!online && !paused && !isReady)}
        missing={paused ? undefined : missingFor(data)}
        onComplete={() => act(data, home)}
        onBlockedPress={mayAsk ? () => showConnectionBlocker(data, home) : undefined}
      />
      <Requirement data={data} onShow={home.show} />
    </>
  );
}

/** The first thing that keeps the unit offline, in the same order as `showConnectionBlocker`. */
function missingFor(data: HomeData): string | undefined {
  if (data.isUnreached) return 'Esperando conexión…';
  // Without a driver the slide is locked, but there is nothing to name.
  if (!data.driver) return undefined;
  if (!data.approved) return 'Cuenta pendiente';
  if (!data.unit) return 'Sin unidad asignada';
  if (!data.photo) return 'Agrega tu foto';
  if (data.areListsLoading) return 'Cargando trayectos…';
  if (!data.trayecto) return 'Elige tu trayecto';
  return data.direction ? undefined : 'Elige el sentido inicial';
}
