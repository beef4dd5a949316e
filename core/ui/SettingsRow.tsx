import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';

import { bordered } from './bordered';
import { Icon, type IconName } from './Icon';
import { Press } from './Press';
import { texts } from './texts';

interface Props {
  icon: IconName;
  label: string;
  value?: string;
  onPress?: () => void;
  tone?: 'default' | 'danger';
}

export function SettingsRow({ icon, label, value, onPress, tone = 'default' }: Props) {
  const { styles, colors } = useThemed(sheet);
  const isDanger = tone === 'danger';
  const content = (
    <>
      <View style={[styles.tile, isDanger && styles.dangerTile]}>
        <Icon name={icon} size={20} color={isDanger ? colors.danger : colors.tealDark} />
      </View>
      <View style={styles.texts}>
        <Text style={[styles.label, isDanger && styles.dangerLabel]}>{label}</Text>
        {!!value && (
          <Text numberOfLines={1} style={styles.value}>
            {value}
          </Text>
        )}
      </View>
      {onPress && <Icon name="chevron-forward" size={18} color={colors.muted} />}
    </>
  );
  if (!onPress) {
    return (
      <View accessible style={styles.row}>
        {content}
      </View>
    );
  }
  return (
    <Press pressedOpacity={0.72} pressedScale={0.99} onPress={onPress} style={styles.row}>
      {content}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    padding: 10,
    borderRadius: radius.lg,
  },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  dangerTile: { backgroundColor: c.dangerSoft },
  texts: { flex: 1, minWidth: 0 },
  label: { ...texts.strong, color: c.text },
  dangerLabel: { color: c.danger },
  value: { ...texts.note, color: c.muted },
}));
