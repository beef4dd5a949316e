import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

interface Props {
  picture: ReactNode;
  kicker: string;
  kickerColor?: string;
  title: string;
  meta: string;
  children?: ReactNode;
  action?: ReactNode;
}

/**
 * The dock's main row. It is readable at arm's length, and its button is on the right. The details
 * lie below the picture, so that a street's name needs fewer lines.
 */
export function DockRow({ picture, kicker, kickerColor, title, meta, children, action }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <View style={styles.row}>
          {picture}
          <View style={styles.words}>
            <View style={styles.top}>
              {!!kickerColor && <View style={[styles.dot, { backgroundColor: kickerColor }]} />}
              <Text
                // On a narrow phone, the longest kicker needs two rows beside the button.
                numberOfLines={2}
                maxFontSizeMultiplier={1.1}
                style={[styles.kicker, !!kickerColor && { color: kickerColor }]}
              >
                {kicker}
              </Text>
            </View>
            <Text
              numberOfLines={2}
              adjustsFontSizeToFit
              minimumFontScale={0.8}
              maxFontSizeMultiplier={1.1}
              style={styles.title}
            >
              {title}
            </Text>
          </View>
        </View>
        <Text numberOfLines={3} maxFontSizeMultiplier={1.2} style={styles.meta}>
          {meta}
        </Text>
        {children}
      </View>
      {action}
    </View>
  );
}

interface ActionProps {
  word: string;
  icon: IconName;
  busy?: boolean;
  disabled?: boolean;
  onPress: () => unknown;
}

export function DockAction({ word, icon, busy = false, disabled = false, onPress }: ActionProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel={word}
      aria-busy={busy}
      disabled={disabled}
      disabledOpacity={0.5}
      onPress={onPress}
      style={styles.action}
    >
      {busy ? (
        <Spinner color={colors.onLime} />
      ) : (
        <>
          <Icon name={icon} size={26} color={colors.onLime} />
          <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={styles.word}>
            {word}
          </Text>
        </>
      )}
    </Press>
  );
}

export function DockIcon({ name, color, tile }: { name: IconName; color: string; tile: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={[styles.icon, { backgroundColor: tile }]}>
      <Icon name={name} size={23} color={color} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  words: { flex: 1, minWidth: 0, gap: 2 },
  top: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  kicker: {
    flexShrink: 1,
    fontFamily: fonts.black,
    fontSize: 12,
    letterSpacing: 0.5,
    color: c.muted,
  },
  title: { fontFamily: fonts.black, fontSize: 19, lineHeight: 25, color: c.text },
  meta: { ...texts.body, fontSize: 14, lineHeight: 18, color: c.text },
  action: {
    width: 92,
    minHeight: 86,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
    backgroundColor: c.lime,
  },
  word: { fontFamily: fonts.black, fontSize: 16, ...texts.onLime },
  icon: { width: 46, height: 46, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
}));
