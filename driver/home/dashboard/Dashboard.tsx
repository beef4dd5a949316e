import { useWindowDimensions, View } from 'react-native';
import { useStore } from 'zustand';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import type { DriverReservation } from '@/domain/reservations';
import DriverHomeNotices from '@/driver/home/header/DriverHomeNotices';
import type { CreditNotice } from '@/driver/home/header/homeNotices';
import type { HomeStore } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { ActivityStrip } from './ActivityStrip';
import { GaugePanel } from './GaugePanel';
import { TrayectoCard } from './TrayectoCard';
import { VehicleScene } from './VehicleScene';

interface Props {
  data: HomeData;
  home: HomeStore;
  credit: CreditNotice | null;
  reservation: DriverReservation | null;
  /** There is little room. The dashboard takes the height that it needs, and the page scrolls. */
  short: boolean;
  /** Opens the operation screen. */
  onOperate: () => void;
}

/** "Inicio": the unit, where it works, and the slide that puts it online. */
export function Dashboard({ data, home, credit, reservation, short, onOperate }: Props) {
  const { styles } = useThemed(sheet);
  const { height } = useWindowDimensions();
  const busy = useStore(home, (state) => state.busy);
  const compact = height < 840;
  const { Connect, readGps, marksUnknown } = home.ways;
  const isBlocked = credit?.blocked === true && !data.financeError;
  return (
    <View style={[styles.layout, !short && styles.filling]}>
      <VehicleScene
        data={data}
        busy={busy}
        blocked={isBlocked}
        size={sizeAt(height)}
        short={short}
      />
      <View style={[styles.controls, compact && styles.compactControls]}>
        <TrayectoCard data={data} onPress={() => home.show('zonas')} />
        <DriverHomeNotices
          credit={credit}
          reservation={reservation}
          onCredit={() => home.payDebt(credit?.payable === true)}
        />
        <Connect data={data} home={home} onOperate={onOperate} />
      </View>
      <GaugePanel data={data} compact={compact} readGps={readGps} />
      <ActivityStrip
        data={data}
        marksUnknown={marksUnknown}
        onPress={() => home.show('actividad')}
      />
    </View>
  );
}

function sizeAt(height: number) {
  if (height < 700) return 'low';
  if (height < 840) return 'compact';
  return height < 920 ? 'usual' : 'tall';
}

const sheet = createThemedStyleSheet(() => ({
  layout: { paddingBottom: 38 },
  filling: { flexGrow: 1 },
  controls: { zIndex: 1, marginTop: 16, marginBottom: 3, paddingTop: 5, paddingBottom: 6, gap: 10 },
  compactControls: { marginBottom: 2, paddingTop: 4, paddingBottom: 5 },
}));
