import { useContext, useRef, useState } from 'react';
import { Animated, ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import type { PreferredMode } from '@/core/session/preferredMode';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { KELTO_SLOGAN } from '@/core/ui/brand';
import { Icon } from '@/core/ui/Icon';
import { movedSideways } from '@/core/ui/movedSideways';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { CarouselControls } from './CarouselControls';
import { ModeCard } from './ModeCard';
import { ModeEntryContext } from './modeEntry';
import { OfficialModeWordmark } from './OfficialModeWordmark';
import { selectorGeometry } from './selectorGeometry';
import { useCarousel } from './useCarousel';
import { useModeChoice } from './useModeChoice';
import { useReadyReport } from './useReadyReport';

const MARGIN = 20;
// Limits large text above the cards, which would push them off the screen.
const LARGEST_HEAD = 1.4;
const MODES: PreferredMode[] = ['passenger', 'driver'];

/** "/mode": one account, two ways to use it. */
export function ModeScreen() {
  const { styles, colors } = useThemed(sheet);
  const { isDark } = useKeltoDriverTheme();
  const { fontsReady } = useContext(ModeEntryContext);
  const insets = useSafeAreaInsets();
  const choice = useModeChoice();
  const { busy, error, returnToPrevious } = choice;
  const [size, setSize] = useState({ width: 0, height: 0 });
  const [isStaged, setIsStaged] = useState(false);
  const [artworksReady, setArtworksReady] = useState<PreferredMode[]>([]);
  const page = useRef<ScrollView>(null);

  const geometry = selectorGeometry({
    ...size,
    insetTop: insets.top,
    insetBottom: insets.bottom,
    insetLeft: insets.left,
    insetRight: insets.right,
    hasBackLink: returnToPrevious !== undefined,
  });
  const { selected, position, select, isHeld, panHandlers } = useCarousel({
    stride: geometry.slideStride,
    isLocked: busy !== null,
    onSelect: choice.clearError,
  });
  const isShown = size.width > 0 && fontsReady && choice.isKnown;
  useReadyReport(isShown && isStaged, artworksReady.length);

  function measure(width: number, height: number) {
    if (width <= 0 || height <= 0) return;
    setSize((last) => (last.width === width && last.height === height ? last : { width, height }));
  }

  const addReady = (mode: PreferredMode) =>
    setArtworksReady((ready) => (ready.includes(mode) ? ready : [...ready, mode]));

  return (
    <View
      onLayout={({ nativeEvent: { layout } }) =>
        measure(Math.round(layout.width), Math.round(layout.height))
      }
      style={[
        styles.screen,
        { paddingTop: insets.top, paddingLeft: insets.left, paddingRight: insets.right },
      ]}
    >
      {isShown && (
        <ScrollView
          ref={page}
          showsVerticalScrollIndicator={false}
          contentContainerStyle={[styles.page, { paddingBottom: Math.max(14, insets.bottom + 10) }]}
        >
          {returnToPrevious && (
            <Press
              accessibilityRole="link"
              disabled={busy !== null}
              onPress={returnToPrevious}
              style={styles.back}
            >
              <Icon name="arrow-back" size={18} color={colors.blueText} />
              <Text maxFontSizeMultiplier={LARGEST_HEAD} style={styles.backText}>
                Volver a mi modalidad
              </Text>
            </Press>
          )}
          <View style={styles.brand}>
            <OfficialModeWordmark key={String(isDark)} dark={isDark} />
          </View>
          <View>
            <Text
              accessibilityRole="header"
              maxFontSizeMultiplier={LARGEST_HEAD}
              style={styles.title}
            >
              ¿Cómo quieres usar <Text style={styles.titleBrand}>Kelto?</Text>
            </Text>
            <Text maxFontSizeMultiplier={LARGEST_HEAD} style={styles.slogan}>
              {KELTO_SLOGAN}
            </Text>
          </View>
          <View
            onLayout={() => setIsStaged(true)}
            style={[styles.stage, { height: geometry.stageHeight }]}
            {...panHandlers}
          >
            <View style={[styles.floor, { width: 0.76 * (size.width - 2 * MARGIN) }]} />
            {MODES.map((mode, index) => (
              <Animated.View
                key={mode}
                aria-hidden={selected !== index}
                pointerEvents={selected === index && !isHeld ? 'auto' : 'none'}
                style={[
                  styles.slide,
                  {
                    left: MARGIN + geometry.slideLeft,
                    width: geometry.slideWidth,
                    height: geometry.stageHeight - 12,
                    zIndex: selected === index ? 2 : 1,
                    transform: slideTransform(position, index, geometry.slideStride),
                  },
                ]}
              >
                <ModeCard
                  mode={mode}
                  isDark={isDark}
                  busy={busy}
                  isCurrent={selected === index}
                  artworkHeight={geometry.artworkHeight}
                  artworkWidth={geometry.artworkWidth}
                  cardHeight={geometry.cardHeight}
                  onPress={() => void choice.enter(mode)}
                  onArtworkReady={addReady}
                />
              </Animated.View>
            ))}
          </View>
          <CarouselControls selected={selected} isBusy={busy !== null} select={select} />
          {error !== '' && (
            <View
              {...ANNOUNCED_ERROR}
              // Scroll to the error: the cards fill the screen.
              onLayout={() => page.current?.scrollToEnd()}
              style={styles.error}
            >
              <Icon name="alert-circle" size={20} color={colors.danger} />
              <Text style={styles.errorText}>{error}</Text>
            </View>
          )}
        </ScrollView>
      )}
    </View>
  );
}

/** Not clamped, so that the spring can overshoot. */
function slideTransform(position: Animated.Value, index: number, stride: number) {
  const along = (from: number, to: number) =>
    position.interpolate({ inputRange: [0, 1], outputRange: [from, to] });
  return [
    { translateX: along(index * stride, (index - 1) * stride) },
    { scale: index === 0 ? along(1, 0.89) : along(0.89, 1) },
  ];
}

const sheet = createThemedStyleSheet((colors) => ({
  screen: { flex: 1 },
  page: {
    flexGrow: 1,
    justifyContent: 'center',
    gap: 9,
    paddingHorizontal: MARGIN,
    paddingTop: 10,
  },
  back: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: 44,
    marginVertical: -10,
  },
  backText: { ...texts.label, color: colors.blue },
  brand: { alignItems: 'center', height: 44 },
  title: {
    fontFamily: fonts.black,
    fontSize: 21,
    lineHeight: 28,
    textAlign: 'center',
    color: colors.text,
  },
  titleBrand: { color: colors.blue },
  slogan: {
    ...texts.body,
    lineHeight: 18,
    textAlign: 'center',
    color: colors.muted,
  },
  // Reaches the edges of the screen, where the other card is cut off.
  stage: {
    marginHorizontal: -MARGIN,
    overflow: 'hidden',
    userSelect: 'none',
    ...movedSideways,
  },
  floor: {
    position: 'absolute',
    bottom: 17,
    alignSelf: 'center',
    height: 58,
    borderWidth: 1.5,
    borderColor: '#B6F000',
    borderRadius: '50%',
    backgroundColor: 'rgba(182,240,0,0.14)',
  },
  slide: { position: 'absolute', top: 0, paddingTop: 6 },
  error: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 13,
    borderRadius: 16,
    backgroundColor: colors.dangerSoft,
  },
  errorText: {
    flex: 1,
    ...texts.label,
    lineHeight: 18,
    color: colors.danger,
  },
}));
