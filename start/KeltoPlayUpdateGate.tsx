import { useEffect, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { STORE_LISTING_URL } from '@/core/settings';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { DIALOG_VEIL, SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { links } from '@/device/links';

import { checkForUpdate, putOffUpdate, type UpdatePrompt } from './playUpdate';

/** Offers a newer build from the store. A required one can't be put off. */
export function KeltoPlayUpdateGate({ enabled }: { enabled: boolean }) {
  const [prompt, setPrompt] = useState<UpdatePrompt | null>(null);

  useEffect(() => {
    if (!enabled) return;
    const check = new AbortController();
    checkForUpdate(check.signal).then(
      (found) => {
        if (found && !check.signal.aborted) setPrompt(found);
      },
      () => undefined,
    );
    return () => check.abort();
  }, [enabled]);

  if (!prompt) return null;

  function putOff() {
    if (!prompt || prompt.required) return;
    setPrompt(null);
    void putOffUpdate(prompt.latestBuild).catch(() => undefined);
  }

  return (
    <SafeDialogModal
      visible
      transparent
      animationType="fade"
      contentOwnsInsets
      aria-label={prompt.title}
      onRequestClose={putOff}
    >
      <UpdateCard prompt={prompt} onPutOff={putOff} />
    </SafeDialogModal>
  );
}

// Limits large text in the buttons, which don't scroll.
const LARGEST_FOOT = 1.3;

function UpdateCard({ prompt, onPutOff }: { prompt: UpdatePrompt; onPutOff: () => void }) {
  const { styles, colors } = useThemed(sheet);
  const insets = useSafeAreaInsets();
  const [isOpening, setIsOpening] = useState(false);

  async function openStore() {
    setIsOpening(true);
    try {
      await links.open(STORE_LISTING_URL);
    } catch (error) {
      console.warn('[KELTO UPDATE] No se pudo abrir Google Play:', (error as Error).message);
    } finally {
      setIsOpening(false);
    }
  }

  return (
    <View style={[styles.veil, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <View style={styles.card}>
        <ScrollView style={styles.words} contentContainerStyle={styles.content} bounces={false}>
          <View style={styles.icon}>
            <Icon name="cloud-download-outline" size={32} color={colors.blueText} />
          </View>
          <Text style={styles.eyebrow}>KELTO · GOOGLE PLAY</Text>
          <Text accessibilityRole="header" style={styles.title}>
            {prompt.title || 'Actualización disponible'}
          </Text>
          <Text style={styles.message}>{prompt.message}</Text>

          <View style={styles.builds}>
            <Text style={styles.build}>Instalada: {prompt.installedBuild || '—'}</Text>
            <Icon name="arrow-forward" size={16} color={colors.muted} />
            <Text style={[styles.build, styles.newBuild]}>Nueva: {prompt.latestBuild || '—'}</Text>
          </View>
        </ScrollView>

        <Press
          aria-busy={isOpening}
          disabled={isOpening}
          onPress={() => void openStore()}
          style={styles.update}
        >
          {isOpening ? (
            <Spinner color={colors.onLime} />
          ) : (
            <Icon name="logo-google-playstore" size={20} color={colors.onLime} />
          )}
          <Text maxFontSizeMultiplier={LARGEST_FOOT} style={styles.updateText}>
            Actualizar en Google Play
          </Text>
        </Press>

        {prompt.required ? (
          <Text maxFontSizeMultiplier={LARGEST_FOOT} style={styles.note}>
            Esta versión necesita actualizarse para seguir usándose.
          </Text>
        ) : (
          <Press onPress={onPutOff} style={styles.later}>
            <Text maxFontSizeMultiplier={LARGEST_FOOT} style={styles.laterText}>
              Más tarde
            </Text>
          </Press>
        )}
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((colors) => ({
  veil: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 20,
    backgroundColor: DIALOG_VEIL,
  },
  card: {
    width: '100%',
    maxWidth: 420,
    maxHeight: '94%',
    paddingHorizontal: 24,
    paddingTop: 28,
    paddingBottom: 20,
    borderRadius: 26,
    backgroundColor: colors.surface,
  },
  words: { flexGrow: 0, flexShrink: 1 },
  content: { alignItems: 'center' },
  icon: {
    width: 64,
    height: 64,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.softBlue,
  },
  eyebrow: {
    marginTop: 18,
    fontFamily: fonts.bold,
    fontSize: 11,
    letterSpacing: 1.4,
    color: colors.muted,
  },
  title: {
    marginTop: 6,
    fontFamily: fonts.black,
    fontSize: 22,
    lineHeight: 28,
    textAlign: 'center',
    color: colors.text,
  },
  message: {
    marginTop: 8,
    fontFamily: fonts.medium,
    fontSize: 14,
    lineHeight: 21,
    textAlign: 'center',
    color: colors.muted,
  },
  builds: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    columnGap: 10,
    marginTop: 18,
    paddingHorizontal: 16,
    paddingVertical: 10,
    borderRadius: 14,
    backgroundColor: colors.surfaceAlt,
  },
  build: { ...texts.body, color: colors.muted },
  newBuild: { fontFamily: fonts.bold, color: colors.text },
  update: {
    alignSelf: 'stretch',
    minHeight: 54,
    marginTop: 20,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 6,
    borderRadius: 16,
    backgroundColor: colors.brandLime,
  },
  updateText: { flexShrink: 1, fontFamily: fonts.black, fontSize: 15, color: colors.onLime },
  later: { alignSelf: 'stretch', minHeight: 48, alignItems: 'center', justifyContent: 'center' },
  laterText: { ...texts.strong, color: colors.muted },
  note: {
    marginTop: 14,
    marginBottom: 6,
    fontFamily: fonts.medium,
    fontSize: 12.5,
    lineHeight: 18,
    textAlign: 'center',
    color: colors.muted,
  },
}));
