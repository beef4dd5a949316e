import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  type EasingFunction,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
  View,
} from 'react-native';

import { useSideColors } from '@/core/theme/side';
import { fonts } from '@/core/theme/themedStyles';

import { Button } from './Button';
import { Icon, type IconName } from './Icon';
import { DIALOG_VEIL, SafeDialogModal } from './SafeDialogModal';
import { useReduceMotion } from './useReduceMotion';

export interface DialogButton {
  text: string;
  role: 'primary' | 'secondary' | 'danger';
  icon?: IconName;
}

export interface DialogContent {
  title: string;
  message?: string;
  icon: { name: IconName; color: string; tile: string };
  buttons: readonly DialogButton[];
  /** Only its buttons close it, not the back button or a tap outside. */
  mustBeAnswered?: boolean;
}

export interface DialogMotion {
  veilMs: number;
  card: { damping: number; stiffness: number; mass: number };
  leaveMs: number;
  leaveEasing?: EasingFunction;
  pressedOpacity: number;
}

interface Props {
  /** The dialog to show. A new object opens as a new dialog. */
  content: DialogContent | null;
  motion: DialogMotion;
  /** Called after the fade with the index of the pressed button, or null without one. */
  onClosed: (button: number | null) => void;
}

const KINDS = { primary: 'lime', secondary: 'quiet', danger: 'danger' } as const;

/** Draws one dialog above everything, with its animations. It can be answered only once. */
export function DialogLayer({ content, motion, onClosed }: Props) {
  // Ignore taps during the fade.
  const closing = useRef(false);
  const [veil] = useState(() => new Animated.Value(0));
  const [card] = useState(() => new Animated.Value(0));
  const reduceMotion = useReduceMotion();
  const colors = useSideColors();

  const open = useEffectEvent(() => {
    closing.current = false;
    veil.setValue(reduceMotion ? 1 : 0);
    card.setValue(reduceMotion ? 1 : 0);
    if (reduceMotion) return;
    Animated.parallel([
      Animated.timing(veil, {
        toValue: 1,
        duration: motion.veilMs,
        easing: Easing.out(Easing.quad),
        useNativeDriver: true,
      }),
      Animated.spring(card, { toValue: 1, ...motion.card, useNativeDriver: true }),
    ]).start();
  });
  useEffect(() => {
    if (content) open();
  }, [content]);

  function close(button: number | null) {
    if (!content || closing.current) return;
    closing.current = true;
    const fade = (value: Animated.Value, easing?: EasingFunction) =>
      Animated.timing(value, {
        toValue: 0,
        duration: reduceMotion ? 0 : motion.leaveMs,
        easing,
        useNativeDriver: true,
      });
    Animated.parallel([fade(veil), fade(card, motion.leaveEasing)]).start(() => onClosed(button));
  }

  const dismiss = () => !content?.mustBeAnswered && close(null);
  const arrival = {
    transform: [
      { translateY: card.interpolate({ inputRange: [0, 1], outputRange: [18, 0] }) },
      { scale: card.interpolate({ inputRange: [0, 1], outputRange: [0.96, 1] }) },
    ],
  };

  // Unmount the modal while there is no dialog. Browsers put the last mounted one on top, and a
  // dialog must be above the sheet that asks.
  if (!content) return null;
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="none"
      contentOwnsInsets
      aria-label={content.title}
      news={content}
      onRequestClose={dismiss}
    >
      <View style={styles.layer}>
        {/* This comes before the veil, since browsers focus the first element of a modal. */}
        <Animated.View
          accessibilityViewIsModal
          style={[
            styles.card,
            { opacity: card, backgroundColor: colors.surface },
            !reduceMotion && arrival,
          ]}
        >
          <Words content={content} />
          <View style={content.buttons.length > 2 ? styles.column : styles.row}>
            {content.buttons.map((button, index) => (
              <Button
                key={`${index}-${button.text}`}
                label={button.text}
                icon={button.icon}
                kind={KINDS[button.role]}
                pressedOpacity={motion.pressedOpacity}
                onPress={() => close(index)}
                style={content.buttons.length <= 2 && styles.equal}
              />
            ))}
          </View>
        </Animated.View>
        <Animated.View style={[styles.veil, { opacity: veil }]}>
          <Pressable
            accessible={false}
            tabIndex={-1}
            testID="dialog-veil"
            style={styles.fill}
            onPress={dismiss}
          />
        </Animated.View>
      </View>
    </SafeDialogModal>
  );
}

function Words({ content }: { content: DialogContent }) {
  const colors = useSideColors();
  const { title, message, icon } = content;
  return (
    <ScrollView style={styles.scroll} contentContainerStyle={styles.words}>
      <View style={[styles.tile, { backgroundColor: icon.tile }]}>
        <Icon name={icon.name} size={28} color={icon.color} />
      </View>
      <Text accessibilityRole="header" style={[styles.title, { color: colors.text }]}>
        {title}
      </Text>
      {!!message && <Text style={[styles.message, { color: colors.muted }]}>{message}</Text>}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  veil: {
    ...StyleSheet.absoluteFill,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    zIndex: 1,
    width: '100%',
    maxWidth: 390,
    maxHeight: '94%',
    padding: 20,
    borderRadius: 24,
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
  title: { fontFamily: fonts.black, fontSize: 19, lineHeight: 25, textAlign: 'center' },
  message: { fontFamily: fonts.medium, fontSize: 14, lineHeight: 21, textAlign: 'center' },
  row: { flexDirection: 'row', gap: 10, marginTop: 18 },
  column: { gap: 9, marginTop: 18 },
  equal: { flex: 1, paddingHorizontal: 12 },
});
