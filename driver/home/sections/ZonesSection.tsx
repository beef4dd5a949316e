import { useState } from 'react';
import { useStore } from 'zustand';

import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import { unitsOf } from '@/driver/home/driverProfile';
import { chooseTrayecto } from '@/driver/home/start/startingDirection';
import { OperateDock } from '@/driver/home/trayectos/OperateDock';
import { TrayectosView } from '@/driver/home/trayectos/TrayectosView';
import type { HomeStore } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';
import { TrayectoMapModal } from '@/driver/maps/TrayectoMapModal';

import { tellRunning } from './tellRunning';

interface Props {
  data: HomeData;
  home: HomeStore;
  onOperate: () => void;
  /** Called when the driver has chosen a direction. The next button is at the end of the page. */
  onChosen: () => void;
}

/** "Zonas": the choice of the trayecto, its direction and the unit. */
export function ZonesSection({ data, home, onOperate, onChosen }: Props) {
  const busy = useStore(home, (state) => state.busy);
  const [preview, setPreview] = useState<Trayecto | null>(null);
  const { driver, unit, trayecto, direction, online, paused, active } = data;
  // The error is shown above. Until it is gone, the driver's units aren't known.
  if (!driver) return null;
  return (
    <>
      <TrayectosView
        units={unitsOf(driver)}
        selected={unit}
        online={online}
        paused={paused}
        trayectos={data.trayectos}
        coverage={data.coverage}
        recommendedId={data.recommendedId}
        selectedTrayectoId={trayecto?.id ?? ''}
        selectedWorkZone={direction}
        workZones={data.zones}
        isLoading={data.areTrayectosAwaited}
        loadError={home.ways.listError(data)}
        onChooseUnit={({ id }) =>
          !active || id === unit?.id
            ? home.set({ unitId: id })
            : tellRunning('Finaliza el recorrido actual antes de cambiar de unidad.')
        }
        onChooseTrayecto={(chosen) => void chooseTrayecto(chosen, data, home, onChosen)}
        onPreviewTrayecto={setPreview}
      />
      <TrayectoMapModal
        Map={home.ways.TrayectoMap}
        open={preview !== null}
        trayecto={preview}
        activeUnits={
          data.coverage.find(({ trayecto: { id } }) => id === preview?.id)?.activeVehicles ?? 0
        }
        onClose={() => setPreview(null)}
      />
      <OperateDock
        selected={unit}
        selectedTrayecto={trayecto}
        selectedZone={direction}
        approved={data.approved}
        online={online}
        paused={paused}
        working={busy}
        hasPhoto={data.photo !== ''}
        onProfile={() => home.show('perfil')}
        words={home.ways.dockWords}
        onGoHome={home.ways.startsAtOperation ? onOperate : () => home.show('inicio')}
        onOpenOperation={onOperate}
      />
    </>
  );
}
