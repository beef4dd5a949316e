/*
 * Shows alert requests one at a time above the app's screens. Each request from the host goes into
 * a queue held in a ref, and state holds only its first entry, which is the dialog on screen. The
 * layer animates that dialog in; a button, the backdrop or the system's close request animates it
 * out. Only when the exit has ended does the provider drop the entry, show the next request and
 * run the matching callback.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, ScrollView, Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { motion } from '@/device/motion';
import type { AlertButton } from '@/device/system-alert/types';

import { useKeltoTheme } from '../KeltoThemeProvider';
import type { AlertTone } from './inference';
import { type AlertRequest, takeAlertHost } from './KeltoAlert';

/** Draws the passenger's screens and, above them, the dialogs that `KeltoAlert` asks for. */
export function KeltoModalProvider({ children }: { children: ReactNode }) {
  // The first entry of the queue, or null while no dialog is shown.
  const [current, setCurrent] = useState<AlertRequest | null>(null);
  // The shown request stays at index 0 until its dialog has closed. A ref is enough, because
  // adding a waiting request changes nothing on the screen.
  const queue = useRef<AlertRequest[]>([]);

  // What `takeAlertHost` returns serves as the effect's cleanup. The callback is created once per
  // mount, so it may use only the ref and the state setter, which stay the same between renders.
  useEffect(
    () =>
      takeAlertHost((request) => {
        queue.current.push(request);
        // If A is shown when B arrives, the state stays A and B waits at index 1. With nothing
        // shown, the request appears at once.
        setCurrent((shown) => shown ?? request);
      }),
    [],
  );

  // The queue moves on before any callback runs: with [A, B], it becomes [B], B is set as current,
  // and then A's callback is called. An alert requested inside that callback therefore lines up
  // behind B, and a callback that throws can't block the queue. Null stands for a dismissal; a
  // button without `onPress` calls nothing, not even `onDismiss`.
  function onClosed(button: AlertButton | null) {
    const [closed, next = null] = queue.current;
    queue.current.shift();
    setCurrent(next);
    if (button) button.onPress?.();
    else closed?.options?.onDismiss?.();
  }

  return (
    <>
      {children}
      <AlertLayer request={current} onClosed={onClosed} />
    </>
  );
}

interface LayerProps {
  /**
   * Null hides the modal and removes its content.
   */
  request: AlertRequest | null;
  /** After the closing animation, with the pressed button or null. */
  onClosed: (button: AlertButton | null) => void;
}

/**
 * Stays mounted between dialogs, so the animated values and the refs carry over from one request
 * to the next and must be reset for each.
 */
function AlertLayer({ request, onClosed }: LayerProps) {
  useKeltoTheme(); // drawn anew when the theme changes
  // Read when an animation starts, so a change of the setting takes effect from the next
  // animation. It is false until the device has answered.
  const reducedMotion = useRef(false);
  // One tap closes a dialog; what comes while it leaves belongs to nobody.
  const closing = useRef(false);
  // Both values run from 0, hidden, to 1, fully shown. The lazy initialiser creates them once per
  // mount, so a new drawing doesn't restart a running animation.
  const [backdrop] = useState(() => new Animated.Value(0));
  const [card] = useState(() => new Animated.Value(0));

  useEffect(() => {
    const follow = (reduced: boolean) => {
      reducedMotion.current = reduced;
    };
    // If the question fails, the ref keeps its value and dialogs go on being animated.
    motion.isReduced().then(follow, () => undefined);
    return motion.onChange(follow);
  }, []);

  useEffect(() => {
    if (!request) return;
    // The dialog before this one left the guard set; without the reset, the second of two queued
    // dialogs could not be closed.
    closing.current = false;
    // With reduced motion, both values start at their end, 1, and the effect stops before the
    // animation.
    const start = reducedMotion.current ? 1 : 0;
    backdrop.setValue(start);
    card.setValue(start);
    if (reducedMotion.current) return;
    // The spring's damping ratio is 19 / (2 × √(245 × 0.76)), about 0.7. Below 1 it overshoots, so
    // the card grows slightly beyond its full size before it settles.
    Animated.parallel([
      Animated.timing(backdrop, {
        toValue: 1,
        duration: 150,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      }),
      Animated.spring(card, {
        toValue: 1,
        damping: 19,
        stiffness: 245,
        mass: 0.76,
        useNativeDriver: true,
      }),
    ]).start();
  }, [request, backdrop, card]);

  // Takes one answer per request. The guard is set before the animation starts, so a second tap
  // during the 105 ms exit does nothing and the first tap's button is the one reported.
  function close(button: AlertButton | null) {
    if (!request || closing.current) return;
    closing.current = true;
    if (reducedMotion.current) {
      onClosed(button);
      return;
    }
    // The callback doesn't look at whether the animation finished. An interrupted exit still
    // reports its answer; otherwise the queue would wait for ever.
    Animated.parallel([
      Animated.timing(backdrop, { toValue: 0, duration: 105, useNativeDriver: true }),
      Animated.timing(card, {
        toValue: 0,
        duration: 105,
        easing: Easing.in(Easing.quad),
        useNativeDriver: true,
      }),
    ]).start(() => onClosed(button));
  }

  // Serves both the backdrop and the system's close request. Only an explicit `cancelable: false`
  // blocks it; without the option, the dialog can be dismissed.
  const dismiss = () => request?.options?.cancelable !== false && close(null);

  // `card` drives opacity, position and size together: at 0.5 the card is half opaque, 9 points
  // below its place and at 98 % of its size.
  return (
    <SafeDialogModal
      visible={request !== null}
      transparent
      animationType="none"
      contentOwnsInsets
      onRequestClose={dismiss}
    >
      {request && (
        <View style={styles.layer}>
          <Animated.View style={[styles.backdrop, { opacity: backdrop }]}>
            <Pressable
              accessible={false}
              testID="alert-backdrop"
              style={styles.fill}
              onPress={dismiss}
            />
          </Animated.View>
          <Animated.View
            accessibilityViewIsModal
            style={[
              styles.card,
              {
                opacity: card,
                transform: [
                  { translateY: card.interpolate({ inputRange: [0, 1], outputRange: [18, 0] }) },
                  { scale: card.interpolate({ inputRange: [0, 1], outputRange: [0.96, 1] }) },
                ],
              },
            ]}
          >
            <AlertContent request={request} onPress={close} />
          </Animated.View>
        </View>
      )}
    </SafeDialogModal>
  );
}

/**
 * `tile` is a fixed colour, while `ink` names an entry of `colors` that is looked up while
 * drawing. `satisfies` demands an entry for each tone and still keeps the exact names in `ink`.
 */
const TONES = {
  info: { tile: '#EAF2FF', ink: 'brandNavy' },
  success: { tile: '#ECFBEF', ink: 'green' },
  warning: { tile: '#FFF5D8', ink: 'warning' },
  danger: { tile: '#FFF0F1', ink: 'danger' },
} as const satisfies Record<AlertTone, { tile: string; ink: keyof typeof colors }>;

interface ContentProps {
  request: AlertRequest;
  onPress: (button: AlertButton) => void;
}

/**
 * One or two buttons share a row at equal widths; three or more are stacked. The scroll view keeps
 * long texts and the buttons reachable once the card has reached its greatest height.
 */
function AlertContent({ request, onPress }: ContentProps) {
  const { title, message, buttons, tone, icon } = request;
  const { tile, ink } = TONES[tone];
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={styles.content}
    >
      <View style={[styles.tile, { backgroundColor: tile }]}>
        <Ionicons name={icon} size={28} color={colors[ink]} />
      </View>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      {!!message && <Text style={styles.message}>{message}</Text>}
      <View style={buttons.length > 2 ? styles.column : styles.row}>
        {buttons.map((button, index) => {
          // A button without a style gets the primary look. The key below joins index and text, so
          // two buttons with the same text still differ.
          const look = LOOKS[button.style ?? 'default'];
          return (
            <Pressable
              key={`${index}-${button.text}`}
              accessibilityRole="button"
              onPress={() => onPress(button)}
              style={({ pressed }) => [
                styles.button,
                buttons.length <= 2 && styles.equal,
                styles[look.button],
                pressed && styles.pressed,
              ]}
            >
              <Text style={[styles.buttonText, styles[look.text]]}>{button.text || 'Aceptar'}</Text>
            </Pressable>
          );
        })}
      </View>
    </ScrollView>
  );
}

/**
 * Maps a button's style to the names of two entries in `styles`. `as const` keeps these names
 * literal, which lets them index `styles` with type checking.
 */
const LOOKS = {
  default: { button: 'primary', text: 'primaryText' },
  cancel: { button: 'secondary', text: 'secondaryText' },
  destructive: { button: 'danger', text: 'dangerText' },
} as const;

/**
 * The layer's padding of 20 leaves a card 320 wide on a screen of 360; on a screen of 500, the
 * limit of 390 applies instead of 460.
 */
const styles = createThemedStyleSheet((c) => ({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  backdrop: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    backgroundColor: 'rgba(3, 22, 36, .58)',
  },
  fill: { flex: 1 },
  card: {
    width: '100%',
    maxWidth: 390,
    maxHeight: '94%',
    borderRadius: 24,
    backgroundColor: c.surface,
  },
  content: { alignItems: 'center', gap: 9, padding: 22 },
  tile: {
    width: 58,
    height: 58,
    marginBottom: 4,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: {
    fontFamily: fonts.black,
    fontSize: 19,
    lineHeight: 25,
    textAlign: 'center',
    color: c.text,
  },
  message: {
    fontFamily: fonts.medium,
    fontSize: 14,
    lineHeight: 21,
    textAlign: 'center',
    color: c.muted,
  },
  row: { flexDirection: 'row', alignSelf: 'stretch', gap: 10, marginTop: 12 },
  column: { alignSelf: 'stretch', gap: 9, marginTop: 12 },
  button: {
    minHeight: 50,
    paddingHorizontal: 12,
    borderRadius: radius.md,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  equal: { flex: 1 },
  pressed: { opacity: 0.82, transform: [{ scale: 0.985 }] },
  buttonText: { fontFamily: fonts.bold, fontSize: 14, textAlign: 'center' },
  primary: { backgroundColor: c.lime, borderColor: c.lime },
  primaryText: { color: c.onLime },
  secondary: { backgroundColor: c.surfaceAlt, borderColor: c.line },
  secondaryText: { color: c.text },
  danger: { backgroundColor: c.danger, borderColor: c.danger },
  dangerText: { color: c.white },
}));
