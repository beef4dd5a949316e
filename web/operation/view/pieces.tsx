import type { ComponentProps, ReactNode } from 'react';
import { Text, type ViewProps } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button as AnyButton } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

const RESTING = { disabledOpacity: 0.45 };

export const Button = (props: ComponentProps<typeof AnyButton>) => (
  <AnyButton {...RESTING} {...props} />
);

interface ChoiceProps {
  title: string;
  selected: boolean;
  disabled?: boolean;
  onPress: () => unknown;
}

/** One of several options, of which one is selected. */
export function Choice({ title, selected, disabled, onPress }: ChoiceProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      {...RESTING}
      aria-selected={selected}
      disabled={disabled}
      onPress={onPress}
      style={[styles.choice, selected && styles.selected]}
    >
      <Icon
        name={selected ? 'radio-button-on' : 'radio-button-off'}
        size={20}
        color={selected ? colors.blueText : colors.muted}
      />
      <Text style={styles.choiceText}>{title}</Text>
    </Press>
  );
}

export function Heading({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return (
    <Text accessibilityRole="header" style={styles.heading}>
      {children}
    </Text>
  );
}

export function Note({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return <Text style={styles.note}>{children}</Text>;
}

/**
 * Set `isNews` for a message that appears while the driver is looking elsewhere, so that it is
 * announced.
 */
export function Warning({ children, isNews }: { children: ReactNode; isNews?: boolean }) {
  const { styles } = useThemed(sheet);
  return (
    <Text {...(isNews && ANNOUNCED_ERROR)} style={styles.warning}>
      {children}
    </Text>
  );
}

interface BoxProps {
  kicker?: string;
  title?: string;
  lines?: readonly (string | false | undefined)[];
  onLayout?: ViewProps['onLayout'];
  children?: ReactNode;
}

/** A card with a few facts and the buttons for them. */
export function Box({ kicker, title, lines = [], onLayout, children }: BoxProps) {
  const { styles } = useThemed(sheet);
  return (
    <Card onLayout={onLayout} style={styles.box}>
      {!!kicker && <Text style={styles.kicker}>{kicker}</Text>}
      {!!title && <Text style={styles.title}>{title}</Text>}
      {lines.map(
        (line) =>
          line && (
            <Text key={line} style={styles.line}>
              {line}
            </Text>
          ),
      )}
      {children}
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  choice: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 14,
  },
  selected: { borderColor: c.blueText },
  choiceText: { ...texts.strong, flex: 1, color: c.text },
  heading: { ...texts.section, color: c.text },
  note: { ...texts.body, color: c.muted },
  warning: {
    ...texts.strong,
    padding: 11,
    borderRadius: 12,
    overflow: 'hidden',
    color: c.text,
    backgroundColor: c.warningSoft,
  },
  box: { gap: 6 },
  kicker: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.strong, fontSize: 16, color: c.text },
  line: { ...texts.body, color: c.muted },
}));
