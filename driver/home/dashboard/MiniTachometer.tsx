import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Press } from '@/core/ui/Press';

import { TACHOMETER_TICKS } from './ticks';

interface Props {
  label: string;
  /** From 0 to 100. */
  value: unknown;
  valueText: string;
  caption: string;
  /** "hot", "warn" or "idle". Anything else counts as good. */
  tone?: string;
  onPress: () => void;
}

/** Half a dial with a needle, a value and a caption. A tap opens its details. */
export function MiniTachometer({ label, value, valueText, caption, tone, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const shown = Math.min(100, Math.max(0, Number(value) || 0));
  const position = usePosition(shown);
  const tones = new Map([
    ['hot', '#F97316'],
    ['warn', colors.warning],
    ['idle', '#91A2B2'],
  ]);
  const color = tones.get(tone ?? '') ?? colors.green;
  const rotate = position.interpolate({
    inputRange: [0, 100],
    outputRange: ['-180deg', '0deg'],
  });
  return (
    <Press
      accessibilityLabel={`${label}: ${valueText}, ${caption}`}
      pressedOpacity={0.9}
      onPress={onPress}
      style={styles.gauge}
    >
      <View style={styles.dial}>
        <View style={styles.plate} />
        <View style={styles.ring} />
        {TACHOMETER_TICKS.map(({ index, major, left, top, rotate: turn }) => {
          const isLit = index <= Math.round(shown / 10);
          return (
            <View
              key={index}
              style={[
                major ? styles.longTick : styles.tick,
                isLit ? { backgroundColor: color } : styles.unlit,
                { left, top, transform: [{ rotate: turn }] },
              ]}
            />
          );
        })}
        <Animated.View style={[styles.needle, { transform: [{ rotate }] }]}>
          <View style={styles.tail} />
          <View style={styles.hand} />
          <View style={[styles.tip, { backgroundColor: color }]} />
        </Animated.View>
        <View style={[styles.hub, { borderColor: color }]}>
          <View style={styles.dot} />
        </View>
      </View>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.label}>
        {label.toUpperCase()}
      </Text>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={[styles.value, { color }]}>
        {valueText}
      </Text>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.caption}>
        {caption}
      </Text>
    </Press>
  );
}

function usePosition(value: number): Animated.Value {
  const [position] = useState(() => new Animated.Value(value));
  const shown = useRef(value);
  useEffect(() => {
    if (shown.current === value) return undefined;
    shown.current = value;
    const run = Animated.timing(position, {
      toValue: value,
      duration: 620,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: false,
    });
    run.start();
    return () => run.stop();
  }, [position, value]);
  return position;
}

const CENTRED = { position: 'absolute', top: 35.5 } as const;

const sheet = createThemedStyleSheet((c) => ({
  gauge: { flex: 1, minWidth: 0, alignItems: 'center' },
  dial: { width: 86, height: 45, overflow: 'hidden' },
  plate: {
    position: 'absolute',
    left: 7,
    top: 9,
    width: 72,
    height: 30,
    borderRadius: 16,
    backgroundColor: 'rgba(255,255,255,.62)',
  },
  ring: {
    position: 'absolute',
    left: 6,
    top: 1,
    width: 74,
    height: 74,
    borderRadius: 37,
    borderWidth: 4.5,
    borderTopColor: 'rgba(7,30,70,.18)',
    borderLeftColor: 'rgba(7,30,70,.14)',
    borderRightColor: 'rgba(7,30,70,.14)',
    borderBottomColor: 'transparent',
  },
  tick: { position: 'absolute', width: 2.5, height: 5, borderRadius: 2 },
  longTick: { position: 'absolute', width: 3, height: 8, borderRadius: 2 },
  unlit: { backgroundColor: c.muted, opacity: 0.4 },
  needle: { position: 'absolute', left: 6, top: 1, width: 74, height: 74 },
  tail: {
    ...CENTRED,
    left: 31,
    width: 7,
    height: 3,
    opacity: 0.28,
    backgroundColor: c.navy,
    __keltoFixedColors: true,
  },
  hand: {
    ...CENTRED,
    left: 37,
    width: 25,
    height: 3,
    borderRadius: 1.5,
    backgroundColor: c.navy,
    __keltoFixedColors: true,
  },
  tip: { position: 'absolute', top: 34.5, left: 60, width: 7, height: 5, borderRadius: 2.5 },
  hub: {
    position: 'absolute',
    left: 37,
    top: 32,
    width: 12,
    height: 12,
    borderRadius: 6,
    borderWidth: 2.5,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#F9FBFD',
  },
  dot: { width: 4, height: 4, borderRadius: 2, backgroundColor: c.navy },
  label: { marginTop: 3, fontFamily: fonts.bold, fontSize: 9, letterSpacing: 0.5, color: c.muted },
  value: { fontFamily: fonts.black, fontSize: 15 },
  caption: { fontFamily: fonts.medium, fontSize: 10, color: c.muted },
}));
