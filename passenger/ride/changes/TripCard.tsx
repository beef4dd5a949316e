import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press, type PressProps } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { useCaughtFocus } from '@/core/ui/useCaughtFocus';

interface CardProps {
  icon?: IconName;
  /** Without a title, the card contains only rows. */
  title?: string;
  text?: string;
  /** 'done': the matter is settled. 'asks': the passenger has to answer. */
  tone?: 'done' | 'asks';
  /** Whether the card appears before it is needed. If so, screen readers don't announce it. */
  isQuiet?: boolean;
  error?: string;
  children?: ReactNode;
}

/** A question or a message about the trip, in the panel of the live ride. */
export function TripCard({ icon = 'car-outline', title, text, tone, ...more }: CardProps) {
  const { isQuiet, error, children } = more;
  const { styles, colors } = useThemed(sheet);
  const { area, target } = useCaughtFocus(title);
  return (
    <View
      {...area}
      style={[
        styles.card,
        !title && styles.rows,
        tone === 'done' && styles.done,
        tone === 'asks' && styles.asks,
      ]}
    >
      {!!title && (
        <View style={styles.row}>
          <View style={[styles.icon, tone === 'done' && styles.doneIcon]}>
            <Icon name={icon} size={18} color={tone === 'done' ? colors.white : colors.tealDark} />
          </View>
          {/* Screen readers announce it, because the card appears by itself, and its text
              changes later. */}
          <View {...(!isQuiet && ANNOUNCED_NEWS)} ref={target} tabIndex={-1} style={styles.words}>
            <Text accessibilityRole="header" style={styles.title}>
              {title}
            </Text>
            {!!text && <Text style={styles.text}>{text}</Text>}
          </View>
        </View>
      )}
      {children}
      {!!error && <TripAlert isFailure text={error} />}
      {/* After the text has changed, ignore a second tap that was meant for the previous one. */}
      <FirstMoment of={`${title} ${text}`} />
    </View>
  );
}

/** Screen readers announce it at once. */
export function TripAlert({ text, isFailure = false }: { text: string; isFailure?: boolean }) {
  const { styles } = useThemed(sheet);
  return (
    <Text {...ANNOUNCED_ERROR} style={[styles.alert, isFailure && styles.failure]}>
      {text}
    </Text>
  );
}

export function TripNote({ text }: { text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <Text {...ANNOUNCED_NEWS} style={styles.note}>
      {text}
    </Text>
  );
}

interface RowProps extends Omit<PressProps, 'children' | 'style'> {
  icon?: IconName;
  title: string;
  text?: string;
  /** Shown instead of the arrow. */
  end?: ReactNode;
  /** Whether the row fills a card, so that it needs no background of its own. */
  flat?: boolean;
}

/** An action with its explanation. */
export function TripRow({ icon, title, text, end, flat, ...press }: RowProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press disabledOpacity={0.5} {...press} style={[styles.choice, flat && styles.flat]}>
      {icon && <Icon name={icon} size={20} color={colors.tealDark} />}
      <View style={styles.words}>
        <Text style={styles.title}>{title}</Text>
        {!!text && <Text style={styles.text}>{text}</Text>}
      </View>
      {end || <Icon name="chevron-forward" size={18} color={colors.muted} />}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 10,
    padding: 12,
    borderRadius: radius.lg,
  },
  rows: { gap: 2, padding: 4 },
  done: { borderColor: c.green },
  asks: { borderColor: c.warning },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  icon: {
    width: 36,
    height: 36,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  doneIcon: { backgroundColor: c.green },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, lineHeight: 17, color: c.muted },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 52,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: radius.md,
    backgroundColor: c.surfaceAlt,
  },
  flat: { backgroundColor: 'transparent' },
  alert: {
    ...texts.label,
    padding: 10,
    borderRadius: radius.md,
    color: c.text,
    backgroundColor: c.warningSoft,
  },
  note: { ...texts.label, lineHeight: 18, paddingHorizontal: 4, color: c.text },
  failure: { backgroundColor: c.dangerSoft },
}));
