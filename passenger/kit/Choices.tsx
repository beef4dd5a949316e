import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props<Key> {
  items: readonly { key: Key; label: string; icon?: IconName; count?: number }[];
  value: Key;
  /** Whether they are tabs, which change the whole page below and not just a part of it. */
  areTabs?: boolean;
  onChange: (key: Key) => void;
}

/** The largest font scale. Four choices must fit next to each other on a narrow phone. */
const LARGEST = 1.2;

/** A few choices in one row. */
export function Choices<Key extends string | number>(props: Props<Key>) {
  const { styles, colors } = useThemed(sheet);
  const { items, value, areTabs = false, onChange } = props;
  return (
    <View role={areTabs ? 'tablist' : undefined} style={styles.row}>
      {items.map(({ key, label, icon, count }) => {
        const isChosen = key === value;
        return (
          <Press
            key={key}
            accessibilityRole={areTabs ? 'tab' : 'button'}
            aria-selected={isChosen}
            onPress={() => onChange(key)}
            style={[styles.choice, isChosen && styles.chosen]}
          >
            {icon && <Icon name={icon} size={17} color={isChosen ? colors.white : colors.text} />}
            <Text
              numberOfLines={1}
              maxFontSizeMultiplier={LARGEST}
              style={[styles.label, isChosen && styles.chosenLabel]}
            >
              {label}
            </Text>
            {count !== undefined && (
              <Text
                maxFontSizeMultiplier={LARGEST}
                style={[styles.count, isChosen && styles.chosenLabel]}
              >
                {count}
              </Text>
            )}
          </Press>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', gap: 8 },
  choice: {
    ...bordered(c),
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 6,
    borderRadius: radius.md,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  label: { ...texts.label, flexShrink: 1, color: c.text },
  count: { ...texts.label, color: c.muted },
  chosenLabel: { color: c.white },
}));
