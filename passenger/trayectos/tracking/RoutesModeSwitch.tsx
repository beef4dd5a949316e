import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

export type RoutesMode = 'explore' | 'live';

const MODES = [
  { key: 'explore', label: 'Explorar', icon: 'map-outline' },
  { key: 'live', label: 'En vivo', icon: 'radio-outline' },
] as const;

interface Props {
  active: RoutesMode;
  onChange: (mode: RoutesMode) => void;
}

export function RoutesModeSwitch({ active, onChange }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.track}>
      {MODES.map(({ key, label, icon }) => {
        const isActive = key === active;
        const ink = isActive ? colors.white : colors.muted;
        return (
          <Press
            key={key}
            aria-selected={isActive}
            onPress={() => onChange(key)}
            style={[styles.option, isActive && styles.active]}
          >
            <View>
              <Icon name={icon} size={18} color={ink} />
              {key === 'live' && <View style={styles.dot} />}
            </View>
            <Text style={[styles.label, { color: ink }]}>{label}</Text>
          </Press>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  track: {
    ...bordered(c),
    flexDirection: 'row',
    padding: 4,
    borderRadius: radius.pill,
  },
  option: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 44,
    borderRadius: radius.pill,
  },
  active: { backgroundColor: c.navyLight },
  dot: {
    position: 'absolute',
    top: -1,
    right: -3,
    width: 7,
    height: 7,
    borderRadius: 4,
    backgroundColor: c.green,
  },
  label: { ...texts.label },
}));
