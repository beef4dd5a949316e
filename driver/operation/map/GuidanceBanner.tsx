import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import type { NavigationPlan } from '@/domain/journeys';

import { bannerInstruction, type GuidanceBanner as Content } from './guidanceTexts';

interface Props {
  plan: NavigationPlan | null;
  banner: Content | null;
}

/** What to do next, readable at arm's length. */
export function GuidanceBanner({ plan, banner }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible accessibilityLiveRegion="polite" pointerEvents="none" style={styles.banner}>
      <View style={styles.icon}>
        <Icon name={banner?.icon ?? 'navigate-outline'} size={28} color={colors.white} />
      </View>
      <View style={styles.words}>
        {!!banner?.distanceText && (
          <Text maxFontSizeMultiplier={1.1} style={styles.distance}>
            {banner.distanceText}
          </Text>
        )}
        <Text numberOfLines={2} maxFontSizeMultiplier={1.1} style={styles.instruction}>
          {bannerInstruction(plan, banner)}
        </Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  banner: {
    position: 'absolute',
    top: 8,
    left: 10,
    right: 10,
    minHeight: 70,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 18,
    backgroundColor: c.brandNavy,
  },
  icon: {
    width: 46,
    height: 46,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,.12)',
  },
  words: { flex: 1, minWidth: 0 },
  distance: { fontFamily: fonts.black, fontSize: 20, lineHeight: 24, color: c.brandLime },
  instruction: { fontFamily: fonts.bold, fontSize: 16, lineHeight: 20, color: c.white },
}));
