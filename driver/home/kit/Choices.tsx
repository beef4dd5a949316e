/*
 * Draws a row of equally wide options and marks one of them as selected. It keeps no selection of
 * its own: the parent passes the selected key, a press hands the pressed key back, and the
 * highlight moves once the parent renders again with the new key. The options come from the keys
 * of one object, so that object decides both what is shown and in which order.
 */
import { Animated, View, type ViewProps } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useFollow } from '@/core/tools/useFollow';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

/**
 * JavaScript lists integer-like keys first and in ascending order, so keys such as "10" and "2"
 * would be shown as 2, 10 however they were written.
 */
interface Props<Key extends string> extends ViewProps {
  /** The label of each choice by its key, in the order in which they are shown. */
  choices: Record<Key, string>;
  chosen: Key;
  /**
   * Also called for a press on the option that is already chosen, so it must tolerate the same key
   * twice.
   */
  onChoose: (key: Key) => void;
}

/** A few choices side by side, one of which is selected. */
export function Choices<Key extends string>({
  choices,
  chosen,
  onChoose,
  style,
  ...view
}: Props<Key>) {
  const { styles } = useThemed(sheet);
  return (
    <View role="tablist" {...view} style={[styles.track, style]}>
      {(Object.keys(choices) as Key[]).map((key) => (
        <Choice
          key={key}
          label={choices[key]}
          active={key === chosen}
          onPress={() => onChoose(key)}
        />
      ))}
    </View>
  );
}

interface ChoiceProps {
  label: string;
  active: boolean;
  onPress: () => void;
}

function Choice({ label, active, onPress }: ChoiceProps) {
  const { styles } = useThemed(sheet);
  // The label grows by up to 1.8 %: at 0 the scale is 1, at 0.5 it is 1.009, at 1 it is 1.018. A
  // transform doesn't take part in layout, so the neighbours stay where they are.
  const scale = useFollow(active).interpolate({ inputRange: [0, 1], outputRange: [1, 1.018] });
  return (
    <Press
      accessibilityRole="tab"
      aria-selected={active}
      pressedOpacity={0.82}
      onPress={onPress}
      style={[styles.choice, active && styles.chosen]}
    >
      <Animated.Text
        numberOfLines={1}
        maxFontSizeMultiplier={1.2}
        style={[styles.label, active && styles.chosenLabel, { transform: [{ scale }] }]}
      >
        {label}
      </Animated.Text>
    </Press>
  );
}

/**
 * `chosen` and `chosenLabel` follow the base styles in their arrays, so their colours win.
 */
const sheet = createThemedStyleSheet((c) => ({
  track: {
    flexDirection: 'row',
    gap: 4,
    padding: 4,
    borderRadius: 15,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  choice: {
    flex: 1,
    minHeight: 40,
    paddingHorizontal: 4,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
  },
  chosen: { backgroundColor: c.brandNavy },
  label: { ...texts.label, color: c.muted },
  chosenLabel: { color: c.white },
}));
