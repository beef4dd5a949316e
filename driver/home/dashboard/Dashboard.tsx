import { useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import type { DriverReservation } from '@/domain/reservations';
import DriverHomeNotices from '@/driver/home/header/DriverHomeNotices';
import type { CreditNotice } from '@/driver/home/header/homeNotices';
import { SlideAction } from '@/driver/home/slide/SlideAction';
import { showConnectionBlocker } from '@/driver/home/start/connectionBlocker';
import { resume, start, stop } from '@/driver/home/start/workday';
import type { HomeStore } from '@/driver/home/work/homeStore';
import type { Work } from '@/driver/home/work/useWork';

import { ActivityStrip } from './ActivityStrip';
import { GaugePanel } from './GaugePanel';
import { Requirement } from './Requirement';
import { TrayectoCard } from './TrayectoCard';
import { VehicleScene } from './VehicleScene';

interface Props {
  work: Work;
  home: HomeStore;
  credit: CreditNotice | null;
  reservation: DriverReservation | null;
  /** It takes the height that it needs, and the page scrolls. */
  short: boolean;
}

/** "Inicio": the unit, where it works, and the slide that brings it on line. */
export function Dashboard({ work, home, credit, reservation, short }: Props) {
  const { styles } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const busy = useStore(home, (state) => state.busy);
  const { online, paused, accountError, driver, unit, photo, trayecto, direction } = work;
  const compact = height < 840;
  const isReady = Boolean(unit && photo && trayecto && driver?.approved && direction);
  const act = online ? stop : paused ? resume : start;
  const mayAsk = !online && !paused && !busy && !accountError && !work.areListsLoading;
  const isBlocked = credit?.blocked === true && !work.financeError;
  return (
    <View style={[styles.layout, !short && styles.filling]}>
      <VehicleScene
        work={work}
        busy={busy}
        blocked={isBlocked}
        size={compact ? 'compact' : height >= 920 ? 'tall' : 'usual'}
        short={short}
      />
      <View style={[styles.controls, compact && styles.compactControls]}>
        <TrayectoCard work={work} onPress={() => home.show('zonas')} />
        <DriverHomeNotices
          credit={credit}
          reservation={reservation}
          onCredit={() => home.payDebt(credit?.payable === true)}
        />
        <SlideAction
          connected={online}
          paused={paused}
          disabled={busy || accountError !== '' || !driver || (!online && !paused && !isReady)}
          missing={paused ? undefined : missingFor(work)}
          onComplete={() => act(work, home)}
          onBlockedPress={mayAsk ? () => showConnectionBlocker(work, home) : undefined}
        />
        <Requirement work={work} onShow={home.show} />
      </View>
      <GaugePanel work={work} compact={compact} />
      <ActivityStrip work={work} onPress={() => home.show('actividad')} />
    </View>
  );
}

/** The first thing that keeps the unit off line, in the order in which a tap explains it. */
function missingFor(work: Work): string | undefined {
  if (!work.driver) return undefined;
  if (!work.approved) return 'Cuenta pendiente';
  if (!work.unit) return 'Sin unidad asignada';
  if (!work.photo) return 'Agrega tu foto';
  if (work.areListsLoading) return 'Cargando trayectos…';
  if (!work.trayecto) return 'Elige tu trayecto';
  return work.direction ? undefined : 'Elige el sentido inicial';
}

const sheet = createThemedStyleSheet(() => ({
  layout: { paddingBottom: 38 },
  filling: { flexGrow: 1 },
  controls: { zIndex: 1, marginTop: 16, marginBottom: 3, paddingTop: 5, paddingBottom: 6, gap: 10 },
  compactControls: { marginBottom: 2, paddingTop: 4, paddingBottom: 5 },
}));
