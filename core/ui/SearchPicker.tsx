import { type ReactNode, useEffect, useRef, useState } from 'react';
import {
  KeyboardAvoidingView,
  Pressable,
  ScrollView,
  StyleSheet,
  TextInput,
  useWindowDimensions,
  View,
} from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { fonts, useSideColors } from '@/core/theme/side';
import { keyboard } from '@/device/keyboard';

import { Icon, type IconName } from './Icon';
import { Press, type PressProps } from './Press';
import { DIALOG_VEIL, SafeDialogModal } from './SafeDialogModal';

/** Limits large text around a list, so that some of its rows stay visible. */
export const LARGEST_FRAME = 1.4;

// Phones show no keyboard for a field in a window that is still opening.
const DRAWN_MS = 250;

/** For a picker that looks the same in every theme. */
export interface PickerColors {
  text: string;
  muted: string;
  line: string;
  blueText: string;
  surface: string;
  surfaceAlt: string;
}

interface DialogProps {
  visible: boolean;
  title: string;
  /** What screen readers say about the backdrop, which also closes the dialog. */
  closeLabel: string;
  colors?: PickerColors;
  onClose: () => void;
  children: ReactNode;
}

/** A panel in the middle of the screen that makes room for the keyboard. */
export function PickerDialog({
  visible,
  title,
  closeLabel,
  colors,
  onClose,
  children,
}: DialogProps) {
  const { height } = useWindowDimensions();
  const { surface } = { ...useSideColors(), ...colors };
  function close() {
    keyboard.dismiss();
    onClose();
  }
  return (
    <SafeDialogModal
      visible={visible}
      transparent
      animationType="fade"
      contentOwnsInsets
      aria-label={title}
      onRequestClose={close}
    >
      {/* This comes before the backdrop, since browsers focus the first element of a modal. */}
      <SafeAreaView pointerEvents="box-none" style={styles.front}>
        <KeyboardAvoidingView behavior="padding" pointerEvents="box-none" style={styles.centre}>
          <View
            accessibilityViewIsModal
            style={[styles.panel, { maxHeight: height * 0.84, backgroundColor: surface }]}
          >
            {/* Mounted on each opening, so that it starts afresh. */}
            {visible && children}
          </View>
        </KeyboardAvoidingView>
      </SafeAreaView>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={closeLabel}
        tabIndex={-1}
        onPress={close}
        style={styles.backdrop}
      />
    </SafeDialogModal>
  );
}

interface FieldProps {
  placeholder: string;
  label?: string;
  clearLabel?: string;
  /** When true, the field takes the focus, so that the user can write at once. */
  isReady?: boolean;
  value: string;
  colors?: PickerColors;
  onChange: (text: string) => void;
}

export function SearchField({
  placeholder,
  label = placeholder,
  clearLabel = 'Borrar búsqueda',
  isReady = false,
  value,
  colors,
  onChange,
}: FieldProps) {
  const input = useRef<TextInput>(null);
  const [isSearching, setIsSearching] = useState(false);
  useEffect(() => {
    if (!isReady) return undefined;
    const timer = setTimeout(() => input.current?.focus(), DRAWN_MS);
    return () => clearTimeout(timer);
  }, [isReady]);
  const { text, muted, line, blueText, surfaceAlt } = { ...useSideColors(), ...colors };
  return (
    <View
      style={[
        styles.search,
        { borderColor: isSearching ? blueText : line, backgroundColor: surfaceAlt },
      ]}
    >
      <Icon name="search-outline" size={19} color={muted} />
      <TextInput
        ref={input}
        accessibilityLabel={label}
        placeholder={placeholder}
        placeholderTextColor={muted}
        value={value}
        onChangeText={onChange}
        onFocus={() => setIsSearching(true)}
        onBlur={() => setIsSearching(false)}
        maxFontSizeMultiplier={LARGEST_FRAME}
        autoCapitalize="none"
        autoCorrect={false}
        returnKeyType="search"
        style={[styles.input, { color: text }]}
      />
      {value !== '' && (
        <Press accessibilityLabel={clearLabel} hitSlop={12} onPress={() => onChange('')}>
          <Icon name="close-circle" size={20} color={muted} />
        </Press>
      )}
    </View>
  );
}

/** The scrolling rows of a picker. Dragging them closes the keyboard on phones. */
export const PickerList = ({ children }: { children: ReactNode }) => (
  <ScrollView
    keyboardShouldPersistTaps="handled"
    keyboardDismissMode={keyboard.dismissMode}
    style={styles.list}
  >
    {children}
  </ScrollView>
);

interface RowProps extends PressProps {
  isChosen: boolean;
  /** The icon at the end of a row that isn't chosen. */
  otherIcon?: IconName;
  colors?: PickerColors;
}

/** A row that the user can choose. Its text is in `children`. */
export function PickerRow({
  isChosen,
  otherIcon = 'chevron-forward',
  colors,
  children,
  ...press
}: RowProps) {
  const { muted, line, blueText } = { ...useSideColors(), ...colors };
  return (
    <Press {...press} style={[styles.row, { borderBottomColor: line }]}>
      {children}
      <Icon
        name={isChosen ? 'checkmark-circle' : otherIcon}
        size={isChosen ? 21 : 18}
        color={isChosen ? blueText : muted}
      />
    </Press>
  );
}

const styles = StyleSheet.create({
  front: { flex: 1, zIndex: 1 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: DIALOG_VEIL },
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 16 },
  panel: {
    flexShrink: 1,
    width: '100%',
    maxWidth: 540,
    minHeight: 260,
    overflow: 'hidden',
    borderRadius: 24,
  },
  list: { flexShrink: 1, marginTop: 8 },
  search: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    marginHorizontal: 18,
    paddingHorizontal: 13,
    borderWidth: 1,
    borderRadius: 14,
  },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: 48,
    outlineStyle: 'solid',
    outlineWidth: 0,
    fontFamily: fonts.medium,
    fontSize: 15,
  },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    minHeight: 50,
    marginHorizontal: 18,
    paddingVertical: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
});
