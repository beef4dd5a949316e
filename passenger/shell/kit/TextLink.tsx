/*
 * Draws a short pressable text, optionally with an icon in the same colour. The touch area is
 * taller than the space that the text takes up in the layout.
 */
import { Pressable, type StyleProp, Text, type ViewStyle } from 'react-native';

import { colors, createThemedStyleSheet, fonts } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';

interface Props {
  label: string;
  icon?: IconName;
  color?: string;
  /** A link leads elsewhere, a button does something here. */
  kind?: 'link' | 'button';
  /**
   * Blocks presses and shows the same faint look as a press.
   */
  disabled?: boolean;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Words to press. */
export function TextLink({
  label,
  icon,
  color = colors.blueText,
  kind = 'link',
  disabled = false,
  onPress,
  style,
}: Props) {
  // The order of styles matters: the caller's style may override the basic one, and the faint look
  // comes last.
  return (
    <Pressable
      accessibilityRole={kind}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.link, style, (pressed || disabled) && styles.faint]}
    >
      {icon && <Icon name={icon} size={17} color={color} />}
      <Text style={[styles.text, { color }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * Added as padding above and below and taken back by an equal negative margin. A row 17 high can
 * thus be pressed over 43 points, yet takes up 17 in the layout.
 */
const FINGER = 13;

const styles = createThemedStyleSheet(() => ({
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    maxWidth: '100%',
    // Large enough for a thumb, without moving its neighbours away.
    paddingVertical: FINGER,
    marginVertical: -FINGER,
  },
  faint: { opacity: 0.6 },
  text: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 13 },
}));
