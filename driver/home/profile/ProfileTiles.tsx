import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useLargeLetters } from '@/core/ui/useLargeLetters';

interface DataProps {
  icon: IconName;
  label: string;
  value: string;
  secondary: string;
}

export function ProfileDataTile({ icon, label, value, secondary }: DataProps) {
  const { styles, colors } = useThemed(sheet);
  const isLarge = useLargeLetters();
  return (
    <Card accessible style={[styles.tile, isLarge && styles.wide]}>
      <View style={styles.head}>
        <Icon name={icon} size={16} color={colors.blueText} />
        <Text style={styles.eyebrow}>{label}</Text>
      </View>
      <Text numberOfLines={1} style={styles.title}>
        {value}
      </Text>
      <Text numberOfLines={3} style={styles.note}>
        {secondary}
      </Text>
    </Card>
  );
}

interface QuickProps {
  icon: IconName;
  title: string;
  caption: string;
  onPress: () => void;
  accent?: 'lime';
}

export function ProfileQuickTile({ icon, title, caption, onPress, accent }: QuickProps) {
  const { styles, colors } = useThemed(sheet);
  const isLarge = useLargeLetters();
  return (
    <Press
      onPress={onPress}
      style={[styles.quick, isLarge && styles.wide, accent && styles.accent]}
    >
      <View style={styles.quickHead}>
        <View style={[styles.badge, accent && styles.accentBadge]}>
          <Icon name={icon} size={18} color={accent ? colors.onLime : colors.navy} />
        </View>
        <Icon name="chevron-forward" size={15} color={colors.muted} />
      </View>
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <Text numberOfLines={2} style={styles.note}>
        {caption}
      </Text>
    </Press>
  );
}

interface RowProps extends Omit<PressProps, 'children'> {
  icon: IconName;
  title: string;
  caption: string;
  danger?: boolean;
}

export function ProfileRow({ icon, title, caption, danger, style, ...press }: RowProps) {
  const { styles, colors } = useThemed(sheet);
  const ink = danger ? colors.danger : colors.navy;
  return (
    <Press {...press} style={[styles.row, style]}>
      <View style={[styles.badge, danger && styles.dangerBadge]}>
        <Icon name={icon} size={19} color={ink} />
      </View>
      <View style={styles.words}>
        <Text style={[styles.title, danger && { color: ink }]}>{title}</Text>
        <Text style={styles.note}>{caption}</Text>
      </View>
      <Icon name="chevron-forward" size={17} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  tile: { flexGrow: 1, flexBasis: '46%', minWidth: 0, gap: 3, padding: 13 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, lineHeight: 16, color: c.muted },
  words: { flex: 1, minWidth: 0 },
  quick: {
    ...bordered(c),
    flexGrow: 1,
    flexBasis: '46%',
    minWidth: 0,
    gap: 2,
    padding: 13,
    borderRadius: 16,
  },
  wide: { flexBasis: '100%' },
  quickHead: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    marginBottom: 7,
  },
  accent: { backgroundColor: c.softLime },
  badge: {
    width: 38,
    height: 38,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.softBlue,
  },
  accentBadge: { backgroundColor: c.brandLime },
  dangerBadge: { backgroundColor: c.dangerSoft },
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 64,
    padding: 12,
    borderRadius: 16,
  },
}));
