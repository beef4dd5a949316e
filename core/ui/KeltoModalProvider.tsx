import Ionicons from '@expo/vector-icons/Ionicons';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, ScrollView, Text, View } from 'react-native';

import { C, createThemedStyleSheet, fonts } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { haptics } from '@/device/haptics';

import { EMPTY_QUEUE, receive } from './dialogQueue';
import {
  type DialogAction,
  type DialogRequest,
  type DialogTone,
  takeDialogPresenter,
} from './dialogs';
import { SafeDialogModal } from './SafeDialogModal';
import { useReduceMotion } from './useReduceMotion';

/** Draws the app and, above it, the one dialog that is asked for. */
export function KeltoModalProvider({ children }: { children: ReactNode }) {
  useKeltoDriverTheme(); // drawn anew when the theme changes
  const queue = useRef(EMPTY_QUEUE);
  const [shown, setShown] = useState<DialogRequest | null>(null);

  useEffect(
    () =>
      takeDialogPresenter((request) => {
        const { queue: next, refused } = receive(queue.current, request);
        queue.current = next;
        setShown(next.shown);
        refused?.settle(null);
      }),
    [],
  );

  function onClosed(request: DialogRequest, choice: string | null) {
    queue.current = { shown: queue.current.waiting, waiting: null };
    setShown(queue.current.shown);
    request.settle(choice);
  }

  return (
    <>
      {children}
      <DialogLayer request={shown} onClosed={onClosed} />
    </>
  );
}

interface LayerProps {
  request: DialogRequest | null;
  /** After the dialog has faded, with the id of the pressed action or null. */
  onClosed: (request: DialogRequest, choice: string | null) => void;
}

const TONES = {
  info: { tile: '#EAF2FF', ink: '#071E46', icon: 'information-circle-outline' },
  success: { tile: '#EDFFD8', ink: '#18A96B', icon: 'checkmark-circle-outline' },
  warning: { tile: '#FFF5D8', ink: '#F59E0B', icon: 'warning-outline' },
  danger: { tile: '#FFF0F1', ink: '#E44949', icon: 'alert-circle-outline' },
} as const satisfies Record<DialogTone, object>;

const FEEL: Partial<Record<DialogTone, () => void>> = {
  success: haptics.success,
  warning: haptics.warning,
  danger: haptics.error,
};

function DialogLayer({ request, onClosed }: LayerProps) {
  // A dialog closes once: what comes while it fades belongs neither to it nor to the next one.
  const closing = useRef(false);
  const [veil] = useState(() => new Animated.Value(0));
  const [card] = useState(() => new Animated.Value(0));
  const reduceMotion = useReduceMotion();
  const arrival = {
    transform: [
      { translateY: card.interpolate({ inputRange: [0, 1], outputRange: [18, 0] }) },
      { scale: card.interpolate({ inputRange: [0, 1], outputRange: [0.96, 1] }) },
    ],
  };

  useEffect(() => {
    if (!request) return;
    closing.current = false;
    veil.setValue(0);
    card.setValue(0);
    Animated.parallel([
      Animated.timing(veil, {
        toValue: 1,
        duration: 180,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      }),
      Animated.spring(card, {
        toValue: 1,
        damping: 18,
        stiffness: 230,
        mass: 0.8,
        useNativeDriver: true,
      }),
    ]).start();
    FEEL[request.tone ?? 'info']?.();
  }, [request, veil, card]);

  function close(choice: string | null) {
    if (!request || closing.current) return;
    closing.current = true;
    const fade = (value: Animated.Value) =>
      Animated.timing(value, { toValue: 0, duration: 120, useNativeDriver: true });
    Animated.parallel([fade(veil), fade(card)]).start(() => onClosed(request, choice));
  }

  return (
    <SafeDialogModal
      visible={request !== null}
      transparent
      animationType="none"
      contentOwnsInsets
      onRequestClose={() => close(null)}
    >
      {request && (
        <View style={styles.layer}>
          {/* Before the veil: a browser gives the keyboard to what comes first. */}
          <Animated.View
            accessibilityViewIsModal
            style={[styles.card, { opacity: card }, !reduceMotion && arrival]}
          >
            <DialogContent request={request} onPress={close} />
          </Animated.View>
          <Animated.View style={[styles.veil, { opacity: veil }]}>
            <Pressable
              accessible={false}
              tabIndex={-1}
              testID="dialog-veil"
              style={styles.fill}
              onPress={() => close(null)}
            />
          </Animated.View>
        </View>
      )}
    </SafeDialogModal>
  );
}

interface ContentProps {
  request: DialogRequest;
  onPress: (id: string) => void;
}

function DialogContent({ request, onPress }: ContentProps) {
  const { title, message, actions, tone = 'info', icon } = request;
  const look = TONES[tone];
  const isStacked = actions.length > 2;
  return (
    <>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.words}>
        <View style={[styles.tile, { backgroundColor: look.tile }]}>
          <Ionicons name={icon ?? look.icon} size={28} color={look.ink} />
        </View>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        {!!message && <Text style={styles.message}>{message}</Text>}
      </ScrollView>
      <View style={isStacked ? styles.column : styles.row}>
        {actions.map((action) => (
          <DialogButton
            key={action.id}
            action={action}
            isEqual={!isStacked}
            onPress={() => onPress(action.id)}
          />
        ))}
      </View>
    </>
  );
}

interface ButtonProps {
  action: DialogAction;
  isEqual: boolean;
  onPress: () => void;
}

function DialogButton({ action, isEqual, onPress }: ButtonProps) {
  const { role = 'primary', text, icon } = action;
  const ink = { primary: C.onLime, secondary: C.text, danger: C.white }[role];
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        styles[role],
        isEqual && styles.equal,
        pressed && styles.pressed,
      ]}
    >
      {icon && <Ionicons name={icon} size={18} color={ink} />}
      <Text style={[styles.buttonText, { color: ink }]}>{text}</Text>
    </Pressable>
  );
}

const styles = createThemedStyleSheet((c) => ({
  fill: { flex: 1 },
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  veil: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    backgroundColor: 'rgba(3, 22, 36, .58)',
  },
  card: {
    zIndex: 1,
    width: '100%',
    maxWidth: 390,
    maxHeight: '94%',
    padding: 20,
    borderRadius: 24,
    backgroundColor: c.surface,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  words: { alignItems: 'center', gap: 9 },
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
  row: { flexDirection: 'row', gap: 10, marginTop: 18 },
  column: { gap: 9, marginTop: 18 },
  button: {
    flexDirection: 'row',
    gap: 7,
    minHeight: 50,
    paddingHorizontal: 12,
    borderRadius: 14,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  equal: { flex: 1 },
  pressed: { opacity: 0.88, transform: [{ scale: 0.985 }] },
  primary: { borderColor: c.brandLime, backgroundColor: c.brandLime },
  secondary: { borderColor: c.line, backgroundColor: c.surfaceAlt },
  danger: { borderColor: c.danger, backgroundColor: c.danger },
  buttonText: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 14, textAlign: 'center' },
}));
