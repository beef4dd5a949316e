import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { NavigationPlan } from '@/domain/journeys';

import { bannerInstruction, type GuidanceBanner as Content } from './guidanceTexts';

interface Props {
  plan: NavigationPlan | null;
  banner: Content | null;
  /** Tries a refused route again. Null if none was refused. */
  onRetry: (() => void) | null;
}

/** What to do next, readable at arm's length. */
export function GuidanceBanner({ plan, banner, onRetry }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View pointerEvents="box-none" style={styles.banner}>
      <View
        accessible
        accessibilityLiveRegion="polite"
        pointerEvents="none"
        style={styles.instructions}
      >
        {/* If there is no route, the reason needs the icon's space. */}
        {!onRetry && (
          <View style={styles.icon}>
            <Icon name={banner?.icon ?? 'navigate-outline'} size={28} color={colors.white} />
          </View>
        )}
        <View style={styles.words}>
          {!!banner?.distanceText && (
            <Text maxFontSizeMultiplier={1.1} style={styles.distance}>
              {banner.distanceText}
            </Text>
          )}
          <Text
            numberOfLines={onRetry ? 3 : 2}
            maxFontSizeMultiplier={onRetry ? 1 : 1.1}
            style={[styles.instruction, onRetry && styles.reason]}
          >
            {bannerInstruction(plan, banner)}
          </Text>
        </View>
      </View>
      {/* At the top of the map, neither the seats nor an offer can cover this button. */}
      {onRetry && (
        <Press accessibilityLabel="Reintentar ruta" onPress={onRetry} style={styles.retry}>
          <Icon name="refresh" size={18} color={colors.brandNavy} />
          <Text maxFontSizeMultiplier={1} style={styles.retryText}>
            Reintentar ruta
          </Text>
        </Press>
      )}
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
  instructions: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12 },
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
  reason: { fontSize: 14, lineHeight: 18 },
  retry: {
    width: 88,
    minHeight: 54,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: c.brandLime,
  },
  retryText: {
    fontFamily: fonts.bold,
    fontSize: 12,
    lineHeight: 14,
    textAlign: 'center',
    ...texts.onLime,
  },
}));
