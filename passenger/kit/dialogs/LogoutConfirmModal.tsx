/*
 * Asks the user to confirm a logout, with a scrollable explanation above a fixed pair of buttons.
 * The component keeps no state: the parent opens and closes it through `visible` and does the
 * actual logout when `onConfirm` is called. The backdrop is a pressable of its own behind the
 * card, so a tap on the card does not count as a cancel.
 */
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';

interface Props {
  /**
   * Neither callback hides the dialog by itself, so the parent must set this to false to close it.
   */
  visible: boolean;
  /**
   * Called from three places: the cancel button, a tap on the backdrop and the close request of
   * the modal, such as the back button on Android.
   */
  onCancel: () => void;
  onConfirm: () => void;
  /**
   * Disables both buttons, which prevents a second confirmation while the first is in progress,
   * and changes the label of the confirm button to 'Cerrando…'.
   */
  busy?: boolean;
  /**
   * Replaces the standard explanation. An empty string counts as missing and brings the standard
   * text back.
   */
  message?: string;
}

export function LogoutConfirmModal({ visible, onCancel, onConfirm, busy = false, message }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <SafeDialogModal
      visible={visible}
      transparent
      animationType="fade"
      contentOwnsInsets
      aria-label="¿Cerrar sesión?"
      onRequestClose={onCancel}
    >
      <View style={styles.layer}>
        <View accessibilityRole="alert" accessibilityViewIsModal style={styles.card}>
          <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
            <View style={styles.tile}>
              <Icon name="log-out-outline" size={28} color={colors.danger} />
            </View>
            <Text style={styles.eyebrow}>CUENTA KELTO</Text>
            <Text accessibilityRole="header" style={styles.title}>
              ¿Cerrar sesión?
            </Text>
            <Text style={styles.text}>
              {message ||
                'Se cerrará la sesión de Kelto en este dispositivo. Podrás volver a entrar cuando quieras.'}
            </Text>
            <View style={styles.notice}>
              <Icon name="shield-checkmark-outline" size={18} color={colors.green} />
              <Text style={styles.noticeText}>
                Tus datos y viajes seguirán guardados de forma segura.
              </Text>
            </View>
          </ScrollView>
          <View style={styles.buttons}>
            <Button
              kind="quiet"
              label="Cancelar"
              disabled={busy}
              onPress={onCancel}
              style={styles.cancel}
            />
            <Button
              kind="danger"
              icon="log-out-outline"
              label={busy ? 'Cerrando…' : 'Cerrar sesión'}
              disabled={busy}
              onPress={onConfirm}
              style={styles.leave}
            />
          </View>
        </View>
        {/* Keep this after the card: browsers focus the first element of a modal. */}
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Cancelar cierre de sesión"
          tabIndex={-1}
          onPress={onCancel}
          style={styles.backdrop}
        />
      </View>
    </SafeDialogModal>
  );
}

/**
 * The backdrop comes later in the tree than the card, so without `zIndex` on the card it would
 * cover the card and take its taps. The scroll area may shrink but not grow: a short text gives a
 * low card, while a long one scrolls once the card reaches 94% of the available height. At the
 * full width of 360, the padding and the gap leave 360 - 2 × 22 - 10 = 306 for the two buttons, of
 * which the confirm button gets the larger share for its icon and longer label.
 */
const sheet = createThemedStyleSheet((c) => ({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
  backdrop: {
    ...StyleSheet.absoluteFill,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    zIndex: 1,
    width: '100%',
    maxWidth: 360,
    maxHeight: '94%',
    borderRadius: 24,
    backgroundColor: c.surface,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { alignItems: 'center', gap: 8, padding: 22, paddingBottom: 0 },
  tile: {
    width: 58,
    height: 58,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.dangerSoft,
  },
  eyebrow: {
    marginTop: 4,
    ...texts.eyebrow,
    color: c.muted,
  },
  title: { ...texts.title, textAlign: 'center', color: c.text },
  text: {
    fontFamily: fonts.medium,
    fontSize: 14,
    lineHeight: 21,
    textAlign: 'center',
    color: c.muted,
  },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'stretch',
    gap: 9,
    marginTop: 4,
    padding: 11,
    borderRadius: radius.md,
    backgroundColor: c.successSoft,
  },
  noticeText: { flex: 1, ...texts.note, color: c.text },
  // Outside the scroll view, so that the buttons stay within reach with large text.
  buttons: { flexDirection: 'row', gap: 10, padding: 22, paddingTop: 18 },
  cancel: { flex: 1, paddingHorizontal: 8 },
  leave: { flex: 1.25, paddingHorizontal: 8 },
}));
