import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';
import type { Notification } from '@/domain/messages';

interface Props {
  notice: Notification | null;
  onClose: () => void;
}

/** A notice of the service in its own words, as it was when it was opened. */
export function ServiceNotice({ notice, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (!notice) return null;
  return (
    <SafeDialogModal visible transparent animationType="fade" onRequestClose={onClose}>
      <View style={styles.veil}>
        <View style={styles.dialog}>
          <View style={styles.head}>
            <Icon name="megaphone-outline" size={21} color={colors.tealDark} />
            <Text style={styles.label}>Comunicado de KELTO</Text>
            <Press accessibilityLabel="Cerrar comunicado" onPress={onClose} style={styles.close}>
              <Icon name="close" size={22} color={colors.muted} />
            </Press>
          </View>
          <ScrollView style={styles.body} contentContainerStyle={styles.words}>
            <Text accessibilityRole="header" style={styles.title}>
              {notice.title || 'Aviso del servicio'}
            </Text>
            <Text style={styles.text}>{notice.message || notice.body}</Text>
          </ScrollView>
          <Button kind="blue" label="Entendido" onPress={onClose} />
        </View>
      </View>
    </SafeDialogModal>
  );
}

const sheet = createThemedStyleSheet((c) => ({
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
  label: { flex: 1, ...texts.label, color: c.tealDark },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  words: { gap: 8 },
  title: { ...texts.title, lineHeight: 26, color: c.text },
  text: { ...texts.body, fontSize: 15, lineHeight: 22, color: c.text },
}));
