import { useStore } from 'zustand';

import { Requirement } from '@/driver/home/dashboard/Requirement';
import { SlideAction } from '@/driver/home/slide/SlideAction';
import type { ConnectProps } from '@/driver/home/ways';
import type { Work } from '@/driver/home/work/useWork';

import { showConnectionBlocker } from './connectionBlocker';
import { resume, start, stop } from './workday';

/** The slide that puts the unit online, and what is still missing for that. */
export function ConnectSlide({ work, home }: ConnectProps) {
  const busy = useStore(home, (state) => state.busy);
  const { online, paused, accountError, driver, unit, photo, trayecto, direction } = work;
  const isReady = Boolean(unit && photo && trayecto && driver?.approved && direction);
  const act = online ? stop : paused ? resume : start;
  const mayAsk = !online && !paused && !busy && !accountError && !work.areListsLoading;
  return (
    <>
      <SlideAction
        connected={online}
        paused={paused}
        disabled={busy || accountError !== '' || !driver || (!online && !paused && !isReady)}
        missing={paused ? undefined : missingFor(work)}
        onComplete={() => act(work, home)}
        onBlockedPress={mayAsk ? () => showConnectionBlocker(work, home) : undefined}
      />
      <Requirement work={work} onShow={home.show} />
    </>
  );
}

/** The first thing that keeps the unit offline, in the same order as `showConnectionBlocker`. */
function missingFor(work: Work): string | undefined {
  if (work.isUnreached) return 'Esperando conexión…';
  if (!work.driver) return undefined;
  if (!work.approved) return 'Cuenta pendiente';
  if (!work.unit) return 'Sin unidad asignada';
  if (!work.photo) return 'Agrega tu foto';
  if (work.areListsLoading) return 'Cargando trayectos…';
  if (!work.trayecto) return 'Elige tu trayecto';
  return work.direction ? undefined : 'Elige el sentido inicial';
}
