import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { DANGER_SURFACE } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { movedSideways } from '@/core/ui/movedSideways';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { SlideHint } from './SlideHint';
import { useSlide } from './useSlide';

interface Props {
  /** The unit is online, so the slide ends its workday. */
  connected: boolean;
  paused?: boolean;
  disabled: boolean;
  /** Why the unit can't go online, in a few words. */
  missing?: string;
  /** The slide's action. It must tell the driver of a failure itself. */
  onComplete: () => unknown;
  /** What a tap does while the slide is disabled. */
  onBlockedPress?: () => unknown;
}

const WORDS = {
  connected: { idle: 'Desliza para desconectar', busy: 'Desconectando...' },
  paused: { idle: 'Desliza para reanudar', busy: 'Reanudando...' },
  offline: { idle: 'Desliza para conectar', busy: 'Conectando...' },
};

/** A slide instead of a button, so that no accidental touch starts or ends a workday. */
export function SlideAction({ connected, paused = false, disabled, missing, ...actions }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { onComplete, onBlockedPress } = actions;
  const { busy, offset, panHandlers, otherWays, measure } = useSlide({ disabled, onComplete });
  const scale = useBump(`${connected} ${paused}`, offset);

  const isBlocked = disabled || busy;
  const isOff = !connected && disabled;
  const state = connected ? 'connected' : paused ? 'paused' : 'offline';
  // The unit's state changes before its action ends. Until then, name the action that is running.
  const [begunIn, setBegunIn] = useState<keyof typeof WORDS>(state);
  if (!busy && begunIn !== state) setBegunIn(state);
  const usual = WORDS[begunIn][busy ? 'busy' : 'idle'];
  const label = (isOff && !busy && missing) || usual;
  const ink = connected ? colors.danger : colors.brandNavy;
  return (
    <Animated.View
      testID="slide-track"
      onLayout={({ nativeEvent }) => measure(nativeEvent.layout.width)}
      style={[
        styles.track,
        connected && styles.ending,
        connected && isBlocked && styles.faded,
        isOff && styles.off,
        { transform: [{ scale }] },
      ]}
    >
      <View aria-hidden style={[styles.words, busy && begunIn === state && styles.busyWords]}>
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={1.2}
          style={[styles.label, isOff && styles.offLabel]}
        >
          {label}
        </Text>
        {!busy && !isOff && <SlideHint moving={!isBlocked} />}
      </View>
      <Animated.View
        {...panHandlers}
        testID="slide-knob"
        accessible
        accessibilityRole="button"
        accessibilityLabel={label}
        aria-disabled={isBlocked}
        aria-busy={busy}
        {...otherWays}
        tabIndex={isBlocked ? -1 : 0}
        style={[
          styles.knob,
          connected && styles.endingKnob,
          isOff && styles.offKnob,
          { transform: [{ translateX: offset }] },
        ]}
      >
        {busy ? (
          <Spinner size="small" color={ink} />
        ) : (
          <Icon name={connected ? 'power' : 'arrow-forward'} size={24} color={ink} />
        )}
      </Animated.View>
      {isBlocked && !connected && onBlockedPress && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Ver qué falta para conectarte"
          onPress={() => void onBlockedPress()}
          style={StyleSheet.absoluteFill}
        />
      )}
    </Animated.View>
  );
}

/** The track bounces a little when the unit's state has changed, whoever changed it. */
function useBump(state: string, offset: Animated.Value): Animated.Value {
  const [scale] = useState(() => new Animated.Value(1));
  const shown = useRef(state);
  useEffect(() => {
    if (shown.current === state) return;
    shown.current = state;
    offset.setValue(0);
    scale.setValue(0.975);
    Animated.spring(scale, {
      toValue: 1,
      speed: 18,
      bounciness: 7,
      useNativeDriver: true,
    }).start();
  }, [state, offset, scale]);
  return scale;
}

const sheet = createThemedStyleSheet((c) => ({
  track: {
    height: 62,
    padding: 6,
    borderRadius: 20,
    justifyContent: 'center',
    backgroundColor: c.brandNavy,
  },
  ending: { backgroundColor: DANGER_SURFACE, __keltoFixedColors: true },
  faded: { opacity: 0.72 },
  off: { backgroundColor: '#AAB7C6', __keltoFixedColors: true },
  words: {
    position: 'absolute',
    left: 80,
    right: 12,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
  },
  // While the action runs, the knob rests at the right end, until the unit's state changes.
  busyWords: { left: 12, right: 80 },
  offLabel: texts.onLime,
  label: { flexShrink: 1, fontFamily: fonts.black, fontSize: 15, color: c.white },
  knob: {
    width: 50,
    height: 50,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
    ...movedSideways,
  },
  endingKnob: { backgroundColor: c.white, __keltoFixedColors: true },
  offKnob: { backgroundColor: '#D8F58A', __keltoFixedColors: true },
}));
