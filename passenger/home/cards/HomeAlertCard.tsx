import { useState } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';
import type { ServiceAlert } from '@/domain/corridors';

const TONES: Partial<Record<string, { color: string; icon: IconName }>> = {
  DANGER: { color: '#B4232D', icon: 'warning' },
  WARNING: { color: '#945400', icon: 'alert-circle' },
  SUCCESS: { color: '#157347', icon: 'checkmark-circle' },
};

interface Props {
  item: Pick<ServiceAlert, 'id'> & { type?: string; title?: string; message?: string };
}

/** A notice of the service in two lines; a tap opens all of it. */
export function HomeAlertCard({ item }: Props) {
  const { styles, colors } = useThemed(sheet);
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  const title = item.title?.trim() || 'Aviso del servicio';
  const message = item.message?.trim();
  const { color, icon } = TONES[String(item.type).toUpperCase()] ?? {
    color: colors.brandNavy,
    icon: 'megaphone',
  };
  const tile = (
    <View style={[styles.tile, { backgroundColor: color }]}>
      <Icon name={icon} size={20} color={colors.white} />
    </View>
  );
  return (
    <>
      <Press
        accessibilityLabel={title}
        accessibilityHint="Abre el aviso completo"
        onPress={() => setIsOpen(true)}
        style={styles.card}
      >
        {tile}
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.title}>
            {title}
          </Text>
          {!!message && (
            <Text numberOfLines={2} style={styles.message}>
              {message}
            </Text>
          )}
        </View>
        <Icon name="chevron-forward" size={18} color={colors.muted} />
      </Press>
      {isOpen && (
        <SafeDialogModal visible transparent animationType="fade" onRequestClose={close}>
          <View style={styles.frame}>
            <Pressable
              accessible={false}
              tabIndex={-1}
              onPress={close}
              style={[StyleSheet.absoluteFill, styles.veil]}
            />
            <View style={styles.dialog}>
              <View style={styles.head}>
                {tile}
                <Text style={styles.label}>Aviso del servicio</Text>
                <Press accessibilityLabel="Cerrar aviso" onPress={close} style={styles.close}>
                  <Icon name="close" size={22} color={colors.muted} />
                </Press>
              </View>
              <ScrollView style={styles.body} contentContainerStyle={styles.words}>
                <Text accessibilityRole="header" style={styles.heading}>
                  {title}
                </Text>
                {!!message && <Text style={styles.text}>{message}</Text>}
              </ScrollView>
              <Button kind="blue" label="Entendido" onPress={close} />
            </View>
          </View>
        </SafeDialogModal>
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 12,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  tile: {
    width: 40,
    height: 40,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  message: { ...texts.note, lineHeight: 17, color: c.muted },

  frame: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 18 },
  veil: { backgroundColor: DIALOG_VEIL },
  dialog: {
    width: '100%',
    maxWidth: 440,
    maxHeight: '82%',
    gap: 12,
    padding: 16,
    borderRadius: radius.xl,
    backgroundColor: c.surface,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  label: { flex: 1, ...texts.label, color: c.muted },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  body: { flexGrow: 0, flexShrink: 1 },
  words: { gap: 8 },
  heading: { ...texts.title, lineHeight: 26, color: c.text },
  text: { ...texts.body, fontSize: 15, lineHeight: 22, color: c.text },
}));
