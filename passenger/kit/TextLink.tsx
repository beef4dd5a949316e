import { type StyleProp, Text, type ViewStyle } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  label: string;
  icon?: IconName;
  color?: string;
  /** A link leads elsewhere, a button does something here. */
  kind?: 'link' | 'button';
  disabled?: boolean;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A text that can be pressed. */
export function TextLink({
  label,
  icon,
  color,
  kind = 'link',
  disabled = false,
  onPress,
  style,
}: Props) {
  const { styles, colors } = useThemed(sheet);
  const ink = color ?? colors.blueText;
  return (
    <Press
      accessibilityRole={kind}
      disabled={disabled}
      onPress={onPress}
      style={[styles.link, style]}
    >
      {icon && <Icon name={icon} size={17} color={ink} />}
      <Text style={[styles.text, { color: ink }]}>{label}</Text>
    </Press>
  );
}

const FINGER = 13;

const sheet = createThemedStyleSheet(() => ({
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    maxWidth: '100%',
    // A larger touch area that doesn't change the layout.
    paddingVertical: FINGER,
    marginVertical: -FINGER,
  },
  text: { flexShrink: 1, ...texts.label },
}));
