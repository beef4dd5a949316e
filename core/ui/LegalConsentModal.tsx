/*
 * Shows the terms in a full-screen dialog and collects the user's consent to them.
 * `LegalConsentModal` gives each opening a fresh `Consent`, which holds the tick, the saving state
 * and the document on view: the terms, or the privacy policy as a detour from them. `useDocument`
 * loads whichever is on view and `Body` shows its text, a spinner or a problem with a retry
 * button. Consent can be given only for loaded terms with the box ticked, and it goes to
 * `onAccept` with the version and hash of the document on screen.
 */
import { useEffect, useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import type { LegalConsent, LegalDocument, LegalDocumentType, TermsType } from '@/domain/legal';

import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from './announced';
import { bordered } from './bordered';
import { Button } from './Button';
import { Icon } from './Icon';
import { loadLegalDocument } from './legalDocument';
import { Press } from './Press';
import { SafeDialogModal } from './SafeDialogModal';
import { Spinner } from './Spinner';
import { texts } from './texts';

interface Props {
  visible: boolean;
  type: TermsType;
  /**
   * Called by the close button and by the system's own request to close, such as the back button
   * on Android.
   */
  onClose: () => void;
  /** A rejection keeps the dialog open and shows its message; on success the caller hides it. */
  onAccept: (consent: LegalConsent) => Promise<void>;
}

export function LegalConsentModal({ visible, type, onClose, onAccept }: Props) {
  // Start afresh (box not ticked) each time the dialog opens, even during the closing animation.
  const [reading, setReading] = useState({ visible, count: 0 });
  // Setting state while rendering makes React render again before it shows anything, and the
  // condition is false by then, so it can't loop. Opening adds 1 and closing adds 0: a closed
  // dialog at count 0 goes to 1 when opened, stays at 1 when closed and goes to 2 when opened
  // again. The unchanged key keeps the content in place while the dialog closes.
  if (reading.visible !== visible) {
    setReading({ visible, count: reading.count + Number(visible) });
  }
  return (
    <SafeDialogModal
      visible={visible}
      animationType="slide"
      contentOwnsInsets
      aria-label={TITLES[type]}
      onRequestClose={onClose}
    >
      <Consent key={`${type} ${reading.count}`} type={type} onClose={onClose} onAccept={onAccept} />
    </SafeDialogModal>
  );
}

// Limits large text around the document, so that there is room left to read it.
const LARGEST_FRAME = 1.3;

/**
 * The record type makes the compiler ask for a title whenever a document type is added.
 */
const TITLES: Record<LegalDocumentType, string> = {
  PRIVACY_POLICY: 'Política de privacidad',
  PASSENGER_TERMS: 'Términos de pasajero',
  DRIVER_TERMS: 'Términos de conductor',
};

/**
 * `type` can't change during the life of this component, because it is part of the key above. That
 * is why it can serve as the initial value of `shownType`.
 */
function Consent({ type, onClose, onAccept }: Omit<Props, 'visible'>) {
  const { styles, colors } = useThemed(sheet);
  const [shownType, setShownType] = useState<LegalDocumentType>(type);
  const [ticked, setTicked] = useState(false);
  const [saving, setSaving] = useState(false);
  const [refusal, setRefusal] = useState('');
  const { document, problem, retry } = useDocument(shownType);
  // On the privacy policy the header button leads back to the terms instead of closing, and the
  // footer offers no way to accept.
  const isPrivacy = shownType === 'PRIVACY_POLICY';

  // Switches between the terms and the policy. The message of a failed attempt belongs to the view
  // being left, so it goes.
  function show(next: LegalDocumentType) {
    setRefusal('');
    // The tick is cleared on the way back to the terms, so each consent follows a tick made after
    // the last detour.
    if (next !== 'PRIVACY_POLICY') setTicked(false);
    setShownType(next);
  }

  async function accept() {
    // `document` is undefined while loading and after a problem, so this comparison also stops an
    // acceptance without a text.
    if (document?.type !== type || !ticked || saving) return;
    setSaving(true);
    setRefusal('');
    try {
      // Taken from the document on view, so the consent names the text that the user had in front
      // of them.
      const { version, sha256 } = document;
      await onAccept({ type, version, sha256, accepted: true });
    } catch (error) {
      // `?.` covers a rejection without a value, and `||` an error with an empty message.
      setRefusal((error as Error)?.message || 'No fue posible guardar tu aceptación.');
    } finally {
      // Runs after a failure too, so that the user can press the button again without ticking
      // anew.
      setSaving(false);
    }
  }

  return (
    <SafeAreaView style={styles.page}>
      <View style={styles.header}>
        <View style={styles.fill}>
          <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.eyebrow}>
            KELTO · DOCUMENTOS LEGALES
          </Text>
          <Text
            accessibilityRole="header"
            accessibilityLiveRegion="polite"
            maxFontSizeMultiplier={LARGEST_FRAME}
            style={styles.title}
          >
            {TITLES[shownType]}
          </Text>
          <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.muted}>
            {document ? `Versión ${document.version}` : 'Documento vigente de KELTO'}
          </Text>
        </View>
        <Press
          accessibilityLabel={isPrivacy ? 'Regresar a los términos' : 'Cerrar'}
          onPress={isPrivacy ? () => show(type) : onClose}
          style={styles.round}
        >
          <Icon name={isPrivacy ? 'arrow-back' : 'close'} size={22} color={colors.text} />
        </Press>
      </View>

      <Body document={document} problem={problem} onRetry={retry} />

      {document && !isPrivacy ? (
        <View style={styles.footer}>
          <Press
            accessibilityRole="checkbox"
            aria-checked={ticked}
            disabled={saving}
            onPress={() => setTicked(!ticked)}
            style={styles.tick}
          >
            <Icon
              name={ticked ? 'checkbox' : 'square-outline'}
              size={25}
              color={ticked ? colors.green : colors.muted}
            />
            <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.tickText}>
              Acepto los términos y condiciones de{' '}
              {type === 'PASSENGER_TERMS' ? 'pasajero' : 'conductor'}.
            </Text>
          </Press>
          <Press
            accessibilityRole="link"
            onPress={() => show('PRIVACY_POLICY')}
            style={styles.privacy}
          >
            <Text maxFontSizeMultiplier={LARGEST_FRAME} style={styles.privacyText}>
              Consultar Política de Privacidad
            </Text>
            <Icon name="open-outline" size={16} color={colors.blueText} />
          </Press>
          {!!refusal && (
            <Text {...ANNOUNCED_ERROR} maxFontSizeMultiplier={LARGEST_FRAME} style={styles.refusal}>
              {refusal}
            </Text>
          )}
          <Button
            large
            maxFontSizeMultiplier={LARGEST_FRAME}
            label="Aceptar y continuar"
            loading={saving}
            disabled={!ticked}
            onPress={accept}
          />
        </View>
      ) : (
        <View style={styles.footer}>
          {/* Disabled while the terms themselves are loading. */}
          <Button
            large
            maxFontSizeMultiplier={LARGEST_FRAME}
            label="Volver a los términos"
            disabled={!isPrivacy}
            onPress={() => show(type)}
          />
        </View>
      )}
    </SafeAreaView>
  );
}

/**
 * Loads the document of the given type and returns it or a problem; while both are undefined, it
 * is still loading.
 */
function useDocument(type: LegalDocumentType) {
  const [attempt, setAttempt] = useState(0);
  const [answer, setAnswer] = useState<Answer | null>(null);
  // Names one loading attempt, for example `DRIVER_TERMS 0`. A retry turns it into `DRIVER_TERMS
  // 1`, which runs the effect again and hides the old problem, as that belongs to another
  // question.
  const question = `${type} ${attempt}`;

  useEffect(() => {
    // Captures the question of this run, so the answer carries the name of the attempt that asked
    // for it, whatever is on view when it arrives.
    const settle = (outcome: Omit<Answer, 'question'>) => setAnswer({ question, ...outcome });
    loadLegalDocument(type).then(
      (document) => settle({ document }),
      (error: Error) => settle({ problem: error.message || 'No se pudo cargar el documento.' }),
    );
  }, [type, question]);

  // Ignore the answer to an earlier question.
  const { document, problem } = answer?.question === question ? answer : {};
  // The updater form counts from the latest value, not from the one of this render.
  return { document, problem, retry: () => setAttempt((count) => count + 1) };
}

/**
 * Holds a document or a problem, together with the question it answers.
 */
interface Answer {
  question: string;
  document?: LegalDocument;
  problem?: string;
}

interface BodyProps {
  document?: LegalDocument;
  problem?: string;
  onRetry: () => void;
}

/**
 * A document takes precedence; without one, the choice is between waiting and a problem.
 */
function Body({ document, problem, onRetry }: BodyProps) {
  const { styles, colors } = useThemed(sheet);
  if (document) {
    return (
      // The key makes each document start at its top. `tabIndex` lets users scroll with the
      // keyboard alone.
      <ScrollView
        key={document.sha256}
        tabIndex={0}
        style={styles.frame}
        contentContainerStyle={styles.paper}
      >
        <Text style={styles.documentTitle}>{document.title}</Text>
        <Text selectable style={styles.documentText}>
          {document.text}
        </Text>
        <Text style={[styles.muted, styles.centred]}>— Fin del documento —</Text>
      </ScrollView>
    );
  }
  // Only an undefined `problem` means waiting. An empty string would still count as a failure and
  // get the general text. One live region wraps both states, so the change from one to the other
  // happens inside it.
  return (
    <View {...ANNOUNCED_NEWS} style={[styles.frame, styles.waiting]}>
      {problem === undefined ? (
        <>
          <Spinner size="large" color={colors.lime} />
          <Text style={styles.muted}>Cargando documento…</Text>
        </>
      ) : (
        <>
          <Text style={[styles.documentText, styles.centred]}>
            {problem || 'Documento no disponible'}
          </Text>
          <Button large label="Reintentar" onPress={onRetry} />
        </>
      )}
    </View>
  );
}

/**
 * Shared by `Consent` and `Body`. `frame` takes the height that the header and footer leave, so a
 * long document scrolls while the box and the button stay in view. `round` is a circle because its
 * radius is half its side: 46 / 2 = 23.
 */
const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, gap: 12, padding: 16, backgroundColor: c.bg },
  fill: { flex: 1 },
  centred: { textAlign: 'center' },
  muted: { ...texts.note, color: c.muted },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 22, color: c.text },
  round: {
    ...bordered(c),
    width: 46,
    height: 46,
    borderRadius: 23,
    alignItems: 'center',
    justifyContent: 'center',
  },
  frame: {
    ...bordered(c),
    flex: 1,
    borderRadius: 18,
  },
  // Wider text is hard to read.
  paper: { alignSelf: 'center', gap: 12, width: '100%', maxWidth: 680, padding: 18 },
  waiting: { alignItems: 'center', justifyContent: 'center', gap: 16, padding: 24 },
  documentTitle: { fontFamily: fonts.black, fontSize: 17, color: c.text },
  documentText: { fontFamily: fonts.regular, fontSize: 14, lineHeight: 22, color: c.text },
  footer: { gap: 8 },
  tick: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 48 },
  tickText: { flex: 1, fontFamily: fonts.medium, fontSize: 14, lineHeight: 20, color: c.text },
  privacy: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  // `blue` and not `blueText`: the sheet lightens it in dark mode.
  privacyText: { ...texts.label, color: c.blue },
  refusal: { ...texts.body, color: c.danger },
}));
