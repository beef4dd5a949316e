/*
 * Looks for newly joined passengers at a fixed interval and shows a card about them in a modal
 * dialog. The watch created here does the checking and holds the card in its store, and this
 * component renders whatever the store contains. Opening the journey or dismissing the dialog goes
 * through the watch's `close`. The path decides whether checks run at all: on the operation screen
 * they pause.
 */
import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useOpenOperation } from '@/core/tools/useOpenOperation';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';

import { createNewPassengersWatch, type NewPassengersCard } from './newPassengers';
import { isOperationPath, usePolling } from './useLiveReload';

const CHECK_MS = 2500;

/**
 * Announces passengers who have joined the journey while the driver isn't on the operation screen.
 */
export function GlobalAutopilotStatus() {
  const isWatching = !isOperationPath(usePathname());
  const openOperation = useOpenOperation();
  // The function itself is passed, so React calls it only for the first render and the same watch
  // lasts as long as the component.
  const [watch] = useState(createNewPassengersWatch);
  const { card } = useStore(watch.store);
  // `watch.rest` isn't called here but returned as the cleanup. It runs when watching ends,
  // because the driver enters the operation screen or the component unmounts.
  useEffect(() => (isWatching ? watch.rest : undefined), [watch, isWatching]);
  // Null takes the place of the interval while the operation screen is open.
  usePolling(watch.check, isWatching ? CHECK_MS : null);
  if (!card) return null;

  // The card is closed first, since it depends only on the store and a change of path alone
  // wouldn't hide it here.
  function open({ unitId }: NewPassengersCard) {
    watch.close();
    openOperation({ unitId });
  }
  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      contentOwnsInsets
      aria-label={card.title}
      onRequestClose={watch.close}
    >
      <Card card={card} onOpen={() => open(card)} onClose={watch.close} />
    </SafeDialogModal>
  );
}

/**
 * The arrow button calls `onOpen`, and a press on the veil calls `onClose`.
 */
interface Props {
  card: NewPassengersCard;
  onOpen: () => void;
  onClose: () => void;
}

function Card({ card: { title, body }, onOpen, onClose }: Props) {
  const { styles, colors } = useThemed(sheet);
  // The dialog leaves the insets to its content, so the card adds the bottom one to its own 16
  // points to stay clear of the system's bar.
  const { bottom } = useSafeAreaInsets();
  return (
    <View style={[styles.layer, { paddingBottom: 16 + bottom }]}>
      <View accessibilityViewIsModal style={styles.card}>
        <View style={styles.tile}>
          <Icon name="sparkles" size={20} color={colors.onLime} />
        </View>
        <View style={styles.words}>
          <Text style={styles.eyebrow}>AUTOPILOTO KELTO</Text>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          <Text style={styles.body}>{body}</Text>
          <Text style={styles.note}>
            Puedes detener nuevas autoasignaciones marcando la unidad como llena.
          </Text>
        </View>
        <Press accessibilityLabel="Abrir recorrido" onPress={onOpen} style={styles.open}>
          <Icon name="arrow-forward" size={22} color={colors.white} />
        </Press>
      </View>
      <Pressable
        accessible={false}
        tabIndex={-1}
        testID="card-veil"
        onPress={onClose}
        style={styles.veil}
      />
    </View>
  );
}

/**
 * The veil fills the whole layer and is rendered after the card. Without the card's `zIndex` it
 * would lie on top and take the presses meant for the arrow button.
 */
const sheet = createThemedStyleSheet((c) => ({
  layer: { flex: 1, alignItems: 'center', justifyContent: 'flex-end', paddingHorizontal: 14 },
  veil: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(3, 22, 36, .28)' },
  card: {
    ...bordered(c),
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    width: '100%',
    maxWidth: 560,
    padding: 14,
    borderRadius: 22,
  },
  tile: {
    width: 42,
    height: 42,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  body: { ...texts.body, lineHeight: 18, color: c.text },
  note: { ...texts.note, lineHeight: 16, color: c.muted },
  open: {
    width: 52,
    height: 52,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.blue,
  },
}));
