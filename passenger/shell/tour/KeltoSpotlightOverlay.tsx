/*
 * Draws the guided tour above the app: a shade with a hole, invisible areas that catch presses
 * around the hole, and a card with the explanation. The step and the highlighted rectangle come
 * from the tour's context, and the card's buttons call its actions. The rectangle is relative to
 * the tour's host and is used here unchanged, so the overlay has to start at the same corner as
 * the host. The overlay and the card each measure themselves, because the card's place depends on
 * both sizes.
 */
import { useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import Svg, { Path } from 'react-native-svg';

import { fonts } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { type Rect, tipPlace } from './geometry';
import { useKeltoSpotlight } from './KeltoSpotlightProvider';
import { TOUR_STEPS } from './steps';

/**
 * Places the card before its first layout. The measured height then replaces it.
 */
const TYPICAL_TIP_HEIGHT = 150;

/** Dims everything but the control that the step is about, and explains it. */
export function KeltoSpotlightOverlay() {
  const { step, rect, refresh } = useKeltoSpotlight();
  const { bottom } = useSafeAreaInsets();
  const [area, setArea] = useState({ width: 0, height: 0 });
  // Compare with null, since 0 is the first step. The return has to stay below the hooks, which
  // React needs in the same order on each render.
  if (step === null) return null;

  function onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
    // A layout event without a new size must not start another render and measurement.
    if (layout.width === area.width && layout.height === area.height) return;
    setArea({ width: layout.width, height: layout.height });
    // A new size, for example after a rotation, may also have moved the target.
    refresh();
  }

  return (
    <View pointerEvents="box-none" onLayout={onLayout} style={styles.overlay}>
      <Shade rect={rect} {...area} />
      {blockedAreas(rect, area.width).map((blocked) => (
        <Pressable
          key={`${blocked.top}-${blocked.left}`}
          accessible={false}
          aria-hidden
          tabIndex={-1}
          accessibilityLabel="Área fuera de la guía"
          style={[styles.blocked, blocked]}
        />
      ))}
      {area.width > 0 && area.height > 0 && (
        <Tip step={step} rect={rect} area={{ ...area, height: area.height - bottom }} />
      )}
    </View>
  );
}

/**
 * The outer rectangle and the hole are one path. With the even-odd rule, a point enclosed by both
 * outlines stays unfilled, whatever direction they are drawn in.
 */
function Shade({ rect, width, height }: { rect: Rect | null; width: number; height: number }) {
  const hole = rect ? roundedRect(rect) : '';
  return (
    <Svg
      aria-hidden
      pointerEvents="none"
      width={width}
      height={height}
      style={StyleSheet.absoluteFill}
    >
      <Path
        d={`M0 0H${width}V${height}H0Z ${hole}`}
        fillRule="evenodd"
        fill="rgba(3, 14, 35, 0.68)"
      />
      {rect && <Path d={hole} fill="none" stroke="rgba(182,240,0,0.88)" strokeWidth={1.2} />}
    </Svg>
  );
}

/**
 * Draws the outline clockwise from the top left with relative commands. For a width of 100, a
 * height of 40 and a radius of 12, the straight parts are 76 to the right, 16 down, 76 to the left
 * and 16 up, each followed by a quarter circle.
 */
function roundedRect({ x, y, width, height }: Rect): string {
  // The radius is at most half of each side. At a height of 20 it becomes 10 and the vertical
  // parts become 0; with 12 they would be negative and the outline would cross itself.
  const r = Math.min(12, width / 2, height / 2);
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  return [
    `M${x + r} ${y}h${width - 2 * r}${corner(r, r)}`,
    `v${height - 2 * r}${corner(-r, r)}`,
    `h${2 * r - width}${corner(-r, -r)}`,
    `v${2 * r - height}${corner(r, -r)}Z`,
  ].join('');
}

/** Only the highlighted control can be pressed. */
function blockedAreas(rect: Rect | null, width: number) {
  // Without a highlight, for example while a new tab is being measured, the whole area is blocked.
  // The card is rendered later, so it lies above and can still be pressed.
  if (!rect) return [{ top: 0, left: 0, right: 0, bottom: 0 }];
  const { x, y, height } = rect;
  // Four areas surround the highlight without overlapping. In an area 390 wide, a highlight at x
  // 16, y 96 of 208 by 58 gives a strip 96 high above, 16 wide on the left, 166 wide from x 224 on
  // the right, and the rest from y 154 down. The limits at 0 prevent negative sizes when the
  // highlight reaches past an edge.
  const right = x + rect.width;
  return [
    { top: 0, left: 0, right: 0, height: Math.max(0, y) },
    { top: y, left: 0, width: Math.max(0, x), height },
    { top: y, left: right, width: Math.max(0, width - right), height },
    { top: y + height, left: 0, right: 0, bottom: 0 },
  ];
}

interface TipProps {
  step: number;
  rect: Rect | null;
  /**
   * The bottom safe area is already taken off the height, so the card stays clear of it.
   */
  area: { width: number; height: number };
}

/**
 * Pads the counter: step index 0 of 6 steps reads "01 / 06".
 */
const twoDigits = (value: number) => String(value).padStart(2, '0');

function Tip({ step, rect, area }: TipProps) {
  const { next, previous, finish } = useKeltoSpotlight();
  // The height is kept from step to step, so a new text is first placed with the height of the
  // previous one and then corrected by the layout event.
  const [height, setHeight] = useState(TYPICAL_TIP_HEIGHT);
  const isLast = step === TOUR_STEPS.length - 1;
  // An index without a step gives an empty card instead of an error.
  const { title, text } = TOUR_STEPS[step] ?? {};

  // Focus the tip, since the Tab key would reach it only after everything that is dimmed.
  const nextButton = useRef<View>(null);
  // It depends on the step because the focused button can vanish: going back from the second step
  // removes the back button.
  useEffect(() => nextButton.current?.focus(), [step]);

  return (
    <View
      accessibilityViewIsModal
      style={[styles.tip, tipPlace(rect, area, height)]}
      onLayout={({ nativeEvent: { layout } }) => {
        // Ignore differences below one pixel, so that rounding in the layout doesn't cause more
        // renders.
        if (Math.abs(layout.height - height) >= 1) setHeight(layout.height);
      }}
    >
      <View style={styles.row}>
        <Text style={styles.counter}>
          {twoDigits(step + 1)} / {twoDigits(TOUR_STEPS.length)} · KELTO
        </Text>
        <Press accessibilityLabel="Omitir recorrido" hitSlop={10} onPress={finish}>
          <Text style={styles.skip}>Omitir</Text>
        </Press>
      </View>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      <Text accessibilityLiveRegion="polite" style={styles.text}>
        {text}
      </Text>
      <View style={[styles.row, styles.actions]}>
        {step > 0 && (
          <Press
            accessibilityLabel="Paso anterior"
            hitSlop={9}
            onPress={previous}
            style={styles.back}
          >
            <Icon name="arrow-back" size={18} color="#FFFFFF" />
          </Press>
        )}
        <View style={styles.dots}>
          {TOUR_STEPS.map(({ key }, index) => (
            <View key={key} style={[styles.dot, index === step && styles.currentDot]} />
          ))}
        </View>
        <Press
          ref={nextButton}
          accessibilityLabel={isLast ? 'Finalizar recorrido' : 'Siguiente explicación'}
          onPress={next}
          style={styles.next}
        >
          <Text style={styles.nextText}>{isLast ? 'Finalizar' : 'Siguiente'}</Text>
          <Icon name={isLast ? 'checkmark' : 'arrow-forward'} size={16} color="#071E46" />
        </Press>
      </View>
    </View>
  );
}

// The same colours in both themes.
const styles = StyleSheet.create({
  overlay: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    zIndex: 1000,
    elevation: 1000,
  },
  blocked: { position: 'absolute' },
  tip: {
    position: 'absolute',
    gap: 7,
    padding: 16,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: 'rgba(182, 240, 0, 0.35)',
    backgroundColor: '#071E46',
  },
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  counter: { fontFamily: fonts.bold, fontSize: 11, letterSpacing: 0.8, color: '#B6F000' },
  skip: { ...texts.label, color: '#C4D3E6' },
  title: { fontFamily: fonts.black, fontSize: 17, color: '#FFFFFF' },
  text: { ...texts.body, lineHeight: 19, color: '#D5E0EE' },
  actions: { marginTop: 5 },
  back: {
    width: 36,
    height: 36,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255, 255, 255, 0.12)',
  },
  dots: { flex: 1, flexDirection: 'row', gap: 5 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: 'rgba(255, 255, 255, 0.3)' },
  currentDot: { width: 17, backgroundColor: '#B6F000' },
  next: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 42,
    paddingHorizontal: 15,
    borderRadius: 13,
    backgroundColor: '#B6F000',
  },
  nextText: { ...texts.label, color: '#071E46' },
});
