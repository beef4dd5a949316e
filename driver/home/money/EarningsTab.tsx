import { Animated, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { useFollow } from '@/core/tools/useFollow';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  icon: IconName;
  label: string;
  active: boolean;
  onPress: () => void;
  badge?: number;
}

export function EarningsTab({ icon, label, active, onPress, badge = 0 }: Props) {
  const { styles, colors } = useThemed(sheet);
  const value = useFollow(active);
  const lifted = {
    transform: [
      { translateY: value.interpolate({ inputRange: [0, 1], outputRange: [0, -2] }) },
      { scale: value.interpolate({ inputRange: [0, 1], outputRange: [1, 1.055] }) },
    ],
  };
  return (
    <Press
      accessibilityRole="tab"
      aria-selected={active}
      accessibilityLabel={badge > 0 ? `${label}, ${badge}` : label}
      onPress={onPress}
      style={[styles.tab, active && styles.activeTab]}
    >
      <Animated.View style={[styles.content, lifted]}>
        <Icon name={icon} size={16} color={active ? colors.navy : colors.muted} />
        <Text
          numberOfLines={1}
          maxFontSizeMultiplier={1.2}
          style={[styles.label, active && styles.activeLabel]}
        >
          {label}
        </Text>
      </Animated.View>
      {badge > 0 && (
        <View style={styles.badge}>
          <Text maxFontSizeMultiplier={1} style={styles.badgeText}>
            {badge > 99 ? '99+' : badge}
          </Text>
        </View>
      )}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // As wide as its label needs, since tabs of equal width would cut off the long ones.
  tab: { flexGrow: 1, flexShrink: 1, minHeight: 52, borderRadius: 12, justifyContent: 'center' },
  activeTab: { backgroundColor: c.surface },
  content: { alignItems: 'center', gap: 3 },
  label: { fontFamily: fonts.bold, fontSize: 11, color: c.muted },
  activeLabel: { color: c.navy },
  badge: {
    position: 'absolute',
    top: 2,
    right: 6,
    minWidth: 17,
    height: 17,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.brandLime,
  },
  badgeText: { fontFamily: fonts.black, fontSize: 9.5, ...texts.onLime },
}));
