import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Option<Value> {
  value: Value;
  label: string;
  /** Shown instead of the label, which is then only for screen readers. */
  icon?: IconName;
}

interface Props<Value> {
  label: string;
  /** Whether the label is only for screen readers. */
  isLabelHidden?: boolean;
  options: readonly Option<Value>[];
  value: Value;
  color?: string;
  onChange: (value: Value) => void;
}

/** A row of choices, of which only one can be selected. */
export function Choices<Value extends string | number>(props: Props<Value>) {
  const { styles, colors } = useThemed(sheet);
  const { label, isLabelHidden = false, options, value, color = colors.green, onChange } = props;
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={label} style={styles.row}>
      {!isLabelHidden && <Text style={styles.caption}>{label}</Text>}
      {options.map((option) => {
        const isChosen = option.value === value;
        return (
          <Press
            key={option.value}
            accessibilityRole="radio"
            accessibilityLabel={isLabelHidden ? option.label : `${label}: ${option.label}`}
            aria-checked={isChosen}
            onPress={() => onChange(option.value)}
            style={[styles.option, isChosen && { borderBottomColor: color }]}
          >
            {option.icon ? (
              <Icon name={option.icon} size={19} color={isChosen ? colors.text : colors.muted} />
            ) : (
              <Text style={[styles.text, isChosen && styles.chosen]}>{option.label}</Text>
            )}
          </Press>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 4 },
  caption: { ...texts.note, flexShrink: 1, marginRight: 4, color: c.muted },
  option: {
    minWidth: 40,
    minHeight: 40,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 7,
    borderBottomWidth: 3,
    borderBottomColor: 'transparent',
  },
  text: { ...texts.body, color: c.muted },
  chosen: { ...texts.label, color: c.text },
}));
