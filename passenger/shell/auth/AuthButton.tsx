import { ActivityIndicator, Pressable, Text } from 'react-native';

import {
  colors,
  createThemedStyleSheet,
  fonts,
  radius,
  spacing,
} from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';

interface Props {
  label: string;
  icon?: IconName;
  loading?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

export function AuthButton({
  label,
  icon = 'arrow-forward',
  loading = false,
  disabled = false,
  onPress,
}: Props) {
  const isOff = disabled || loading;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={loading}
      disabled={isOff}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        isOff && styles.disabled,
        pressed && !isOff && styles.pressed,
      ]}
    >
      {loading ? (
        <ActivityIndicator color={colors.white} />
      ) : (
        <>
          <Text style={styles.label}>{label}</Text>
          <Icon name={icon} size={19} color={colors.white} />
        </>
      )}
    </Pressable>
  );
}

const styles = createThemedStyleSheet((c) => ({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    minHeight: 56,
    paddingHorizontal: spacing.lg,
    borderRadius: radius.md,
    // Seen in the dark only, where the navy would sink into the card.
    borderWidth: 1,
    borderColor: 'rgba(133, 184, 255, 0.28)',
    backgroundColor: c.brandNavy,
  },
  disabled: { opacity: 0.55 },
  pressed: { opacity: 0.94, transform: [{ scale: 0.992 }] },
  label: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 15, color: c.white },
}));
