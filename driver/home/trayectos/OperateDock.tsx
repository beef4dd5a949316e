import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { texts } from '@/core/ui/texts';
import type { DriverUnit } from '@/domain/units';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import type { WorkZone } from '@/driver/journey/workZones';

export interface DockWords {
  paused: string;
  ready: string;
}

interface Props {
  selected: DriverUnit | null;
  selectedTrayecto: Trayecto | null;
  selectedZone: WorkZone | null;
  approved: boolean;
  online: boolean;
  paused: boolean;
  /** Whether the unit is just being started, resumed or stopped. */
  working: boolean;
  hasPhoto: boolean;
  words: DockWords;
  onProfile: () => void;
  onGoHome: () => void;
  onOpenOperation: () => void;
}

/** What has been chosen, and the next step from here. */
export function OperateDock(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { selectedTrayecto: trayecto, selectedZone: zone, online, working } = props;
  const isChosen = Boolean(trayecto && zone);
  const { label, icon, onPress } = nextStep(props);
  const title = trayecto && zone ? `Hacia ${zone.name} · ${trayecto.name}` : trayecto?.name;
  return (
    <View style={[styles.dock, online && styles.onlineDock]}>
      <View style={styles.head}>
        <View style={[styles.tile, zone && styles.limeTile]}>
          <KeltoBrandMark size={23} color={zone ? colors.brandNavy : colors.lime} />
        </View>
        <View style={styles.words}>
          <Text maxFontSizeMultiplier={1.3} style={styles.eyebrow}>
            {online ? 'TRAYECTO ACTIVO' : isChosen ? 'LISTO PARA SALIR' : 'ELIGE UN TRAYECTO'}
          </Text>
          <Text numberOfLines={1} style={styles.title}>
            {title || 'Selecciona tu recorrido'}
          </Text>
        </View>
        {isChosen && <Icon name="checkmark-circle" size={20} color={colors.lime} />}
      </View>
      <Button
        label={label}
        icon={icon}
        loading={working}
        disabled={!onPress}
        onPress={onPress}
        kind={onPress ? 'lime' : 'quiet'}
      />
    </View>
  );
}

interface Step {
  label: string;
  icon: IconName;
  /** Undefined if the next step is a choice in the list above. */
  onPress?: () => void;
}

export function nextStep(props: Omit<Props, 'working'>): Step {
  const { selected, selectedTrayecto, selectedZone, approved, online, paused, hasPhoto, words } =
    props;
  if (!online && !paused && !hasPhoto) {
    return { label: 'Agregar foto para operar', icon: 'person', onPress: props.onProfile };
  }
  if (online) return { label: 'Volver al mapa', icon: 'map', onPress: props.onOpenOperation };
  if (paused) return { label: words.paused, icon: 'home', onPress: props.onGoHome };
  if (selected && selectedTrayecto && selectedZone?.remote && approved && hasPhoto) {
    return { label: words.ready, icon: 'home', onPress: props.onGoHome };
  }
  return { label: 'Selecciona un trayecto', icon: 'home' };
}

const sheet = createThemedStyleSheet((c) => ({
  dock: {
    gap: 12,
    padding: 14,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: c.brandNavy,
    backgroundColor: c.brandNavy,
  },
  onlineDock: { borderColor: c.lime },
  head: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,.1)',
    __keltoFixedColors: true,
  },
  limeTile: { backgroundColor: c.lime },
  words: { flex: 1, minWidth: 0 },
  eyebrow: { ...texts.eyebrow, color: '#BFD0E4', __keltoFixedColors: true },
  title: { ...texts.strong, color: c.white },
}));
