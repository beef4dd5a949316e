import { Image } from 'expo-image';
import { useState } from 'react';
import { Animated, Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { movedSideways } from '@/core/ui/movedSideways';
import { Press } from '@/core/ui/Press';

import { BENEFITS, type BenefitSlide, carouselSizes, LAST_SLIDE, poseOf } from './carousel';
import { useCarousel } from './useCarousel';

interface Props {
  /** Whether it fills the free height of the screen. */
  fills: boolean;
  /** Whether the screen is in front. */
  isShown: boolean;
}

/** Shows the advantages of shared rides until the passenger types something. */
export function BenefitCarousel({ fills, isShown }: Props) {
  const { styles } = useThemed(sheet);
  const window = useWindowDimensions();
  const [width, setWidth] = useState(0);
  const sizes = carouselSizes(window, width);
  const { index, position, goToBenefit, handlers } = useCarousel(sizes.step, isShown);
  return (
    <View
      {...handlers}
      onLayout={({ nativeEvent: { layout } }) => {
        if (layout.width > 0 && Math.abs(layout.width - width) > 1) setWidth(layout.width);
      }}
      style={[styles.stage, fills ? styles.fill : { minHeight: sizes.stageHeight }]}
    >
      {BENEFITS.map((slide, each) => {
        const pose = poseOf(each);
        const along = (outputRange: number[] | string[]) =>
          position.interpolate({ inputRange: [0, 1, 2], outputRange, extrapolate: 'clamp' });
        return (
          <Animated.View
            key={slide.key}
            aria-hidden={each !== index}
            // A tap on a slide that is partly visible at the side brings it to the front.
            onStartShouldSetResponder={() => each !== index}
            onResponderRelease={() => goToBenefit(each)}
            style={[
              styles.card,
              { left: sizes.left, width: sizes.card, zIndex: each === index ? 30 : 10 - each },
              !fills && { minHeight: sizes.cardHeight },
              {
                opacity: along(pose.opacity),
                transform: [
                  { perspective: 1000 },
                  {
                    translateX: position.interpolate({
                      inputRange: [0, 2],
                      outputRange: [each * sizes.step, (each - 2) * sizes.step],
                    }),
                  },
                  { scale: along(pose.scale) },
                  { rotateY: along(pose.turn) },
                ],
              },
            ]}
          >
            <Slide
              slide={slide}
              count={`${each + 1}/${BENEFITS.length}`}
              pictureHeight={fills ? undefined : sizes.pictureHeight}
            />
          </Animated.View>
        );
      })}
      <View pointerEvents="box-none" style={styles.arrows}>
        <Arrow
          icon="chevron-back"
          label="Beneficio anterior"
          disabled={index === 0}
          onPress={() => goToBenefit(index - 1)}
        />
        <Arrow
          icon="chevron-forward"
          label="Beneficio siguiente"
          disabled={index === LAST_SLIDE}
          onPress={() => goToBenefit(index + 1)}
        />
      </View>
    </View>
  );
}

/** The largest font scale. Slides have a fixed height, so larger letters wouldn't fit. */
const LARGEST = 1.3;

interface SlideProps {
  slide: BenefitSlide;
  count: string;
  pictureHeight?: number;
}

function Slide({ slide, count, pictureHeight }: SlideProps) {
  const { styles } = useThemed(sheet);
  return (
    <>
      <View style={styles.head}>
        <View style={styles.words}>
          <Text maxFontSizeMultiplier={LARGEST} style={styles.accent}>
            {slide.accent}
          </Text>
          <Text maxFontSizeMultiplier={LARGEST} style={styles.title}>
            {slide.title}
          </Text>
        </View>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.count}>
          {count}
        </Text>
      </View>
      <View style={[styles.picture, pictureHeight !== undefined && { minHeight: pictureHeight }]}>
        <KeltoBenefitArtwork slide={slide} />
      </View>
      <Text maxFontSizeMultiplier={LARGEST} style={styles.text}>
        {slide.text}
      </Text>
    </>
  );
}

function KeltoBenefitArtwork({ slide }: { slide: BenefitSlide }) {
  const { styles, colors } = useThemed(sheet);
  const [isBroken, setIsBroken] = useState(false);
  if (isBroken) {
    return (
      <View accessible accessibilityLabel="Ilustración no disponible" style={styles.broken}>
        <Icon name={slide.icon} size={76} color={colors.limeDark} />
      </View>
    );
  }
  return (
    <Image
      aria-hidden
      source={slide.picture}
      contentFit="cover"
      cachePolicy="memory"
      onError={() => setIsBroken(true)}
      style={styles.image}
    />
  );
}

interface ArrowProps {
  icon: IconName;
  label: string;
  disabled: boolean;
  onPress: () => void;
}

function Arrow({ icon, label, disabled, onPress }: ArrowProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityLabel={label}
      disabled={disabled}
      disabledOpacity={0.35}
      onPress={onPress}
      style={styles.arrow}
    >
      <Icon name={icon} size={20} color={colors.text} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  stage: { overflow: 'hidden', ...movedSideways },
  fill: { flex: 1, minHeight: 250 },
  card: {
    ...bordered(c),
    position: 'absolute',
    top: 6,
    bottom: 48,
    gap: 10,
    padding: 16,
    borderRadius: 22,
  },
  head: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  words: { flex: 1, minWidth: 0 },
  accent: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.2, color: c.blueText },
  title: { fontFamily: fonts.black, fontSize: 18, lineHeight: 23, color: c.text },
  count: { fontFamily: fonts.bold, fontSize: 11.5, color: c.muted },
  picture: { flex: 1, borderRadius: 16, overflow: 'hidden', backgroundColor: c.surfaceAlt },
  image: { flex: 1, width: '100%' },
  broken: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  text: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 18, color: c.muted },
  arrows: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    zIndex: 40,
    flexDirection: 'row',
    justifyContent: 'center',
    // The raised button of the tab bar reaches up between them.
    gap: 80,
  },
  arrow: {
    ...bordered(c),
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
  },
}));
