import { useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';

import { SlideHint } from './SlideHint';
import { useSlide } from './useSlide';

interface Props {
  /** The unit is on line: the slide ends its day. */
  connected: boolean;
  paused?: boolean;
  disabled: boolean;
  /** Tells of its own failure. */
  onComplete: () => unknown;
  /** What a tap does while the slide can't be used. */
  onBlockedPress?: () => unknown;
}

const WORDS = {
  connected: { idle: 'Desliza para desconectar', busy: 'Desconectando...' },
  paused: { idle: 'Desliza para reanudar', busy: 'Reanudando...' },
  offline: { idle: 'Desliza para conectar', busy: 'Conectando...' },
};

/** Takes a whole movement of the hand, so that no chance touch begins or ends a day. */
export function SlideAction({ connected, paused = false, disabled, ...actions }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { onComplete, onBlockedPress } = actions;
  const { busy, offset, panHandlers, otherWays, measure } = useSlide({ disabled, onComplete });
  const scale = useBump(`${connected} ${paused}`, offset);

  const isBlocked = disabled || busy;
  const label =
    WORDS[connected ? 'connected' : paused ? 'paused' : 'offline'][busy ? 'busy' : 'idle'];
  const ink = connected ? colors.danger : colors.brandNavy;
  return (
    <Animated.View
      testID="slide-track"
      onLayout={({ nativeEvent }) => measure(nativeEvent.layout.width)}
      style={[
        styles.track,
        connected && styles.ending,
        connected && isBlocked && styles.faded,
        !connected && disabled && styles.off,
        { transform: [{ scale }] },
      ]}
    >
      <View aria-hidden style={styles.words}>
        <Text
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={1.2}
          style={styles.label}
        >
          {label}
        </Text>
        {!busy && <SlideHint moving={!isBlocked} />}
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
          !connected && disabled && styles.offKnob,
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

/** The track gives a little when the unit's state has changed, whoever has changed it. */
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
  ending: { backgroundColor: c.danger },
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
  label: { flexShrink: 1, fontFamily: fonts.black, fontSize: 15, color: c.white },
  knob: {
    width: 50,
    height: 50,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  endingKnob: { backgroundColor: c.white, __keltoFixedColors: true },
  offKnob: { backgroundColor: '#D8F58A', __keltoFixedColors: true },
}));
