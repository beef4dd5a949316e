import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';

import { accents, requestVisual as visual } from '../requestVisual';

interface Props {
  title: string;
  detail?: string;
  number?: number;
  /** Shown if there is no number. */
  icon?: IconName;
  children: ReactNode;
}

/** One question of a ride request, with its answers below. */
export function RideSection({ title, detail, number, icon = 'options-outline', children }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <View style={styles.badge}>
          {number === undefined ? (
            <Icon name={icon} size={13} color={accents.lime} />
          ) : (
            <Text style={styles.number}>{number}</Text>
          )}
        </View>
        <View style={styles.words}>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          {!!detail && <Text style={styles.detail}>{detail}</Text>}
        </View>
      </View>
      {children}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 9,
    padding: visual.cardPadding,
    borderRadius: visual.cardRadius,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  badge: {
    width: 24,
    height: 24,
    borderRadius: 8,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: accents.navy,
  },
  number: { fontFamily: fonts.black, fontSize: 12, color: accents.lime, __keltoFixedColors: true },
  words: { flex: 1, minWidth: 0 },
  title: {
    fontFamily: fonts.black,
    fontSize: visual.section,
    lineHeight: visual.sectionLine,
    color: c.text,
  },
  detail: { fontFamily: fonts.medium, fontSize: 11, lineHeight: 15, color: c.muted },
}));
