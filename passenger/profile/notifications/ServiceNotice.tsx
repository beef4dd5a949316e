import { Pressable, ScrollView, Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import type { Notification } from '@/domain/messages';

interface Props {
  notice: Notification | null;
  onClose: () => void;
}

/** A notice of the service in its own words, as it was when it was opened. */
export function ServiceNotice({ notice, onClose }: Props) {
  if (!notice) return null;
  return (
    <SafeDialogModal visible transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.veil}>
        <View style={styles.dialog}>
          <View style={styles.head}>
            <Icon name="megaphone-outline" size={21} color={colors.tealDark} />
            <Text style={styles.label}>Comunicado de KELTO</Text>
            <Pressable
              accessibilityRole="button"
              accessibilityLabel="Cerrar comunicado"
              onPress={onClose}
              style={styles.close}
            >
              <Icon name="close" size={22} color={colors.muted} />
            </Pressable>
          </View>
          <ScrollView style={styles.body} contentContainerStyle={styles.texts}>
            <Text accessibilityRole="header" style={styles.title}>
              {notice.title || 'Aviso del servicio'}
            </Text>
            <Text style={styles.text}>{notice.message || notice.body}</Text>
          </ScrollView>
          <Pressable
            accessibilityRole="button"
            onPress={onClose}
            style={({ pressed }) => [styles.done, pressed && styles.pressed]}
          >
            <Text style={styles.doneText}>Entendido</Text>
          </Pressable>
        </View>
      </View>
    </SafeDialogModal>
  );
}

const styles = createThemedStyleSheet((c) => ({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 18,
    backgroundColor: DIALOG_VEIL,
  },
  dialog: {
    width: '100%',
    maxWidth: 480,
    maxHeight: '82%',
    padding: 16,
    gap: 12,
    borderRadius: radius.xl,
    backgroundColor: c.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  label: { flex: 1, fontFamily: fonts.bold, fontSize: 13, color: c.tealDark },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  texts: { gap: 8 },
  title: { fontFamily: fonts.black, fontSize: 19, lineHeight: 25, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 15, lineHeight: 22, color: c.text },
  done: {
    minHeight: 50,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: c.navyLight,
  },
  pressed: { opacity: 0.8 },
  doneText: { fontFamily: fonts.bold, fontSize: 15, color: c.onNavy },
}));
