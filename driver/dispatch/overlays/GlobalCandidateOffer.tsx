import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { texts } from '@/core/ui/texts';
import type { KnownBundle } from '@/driver/journey/journeyInterface';

import { AcceptButton } from './AcceptButton';
import { BundlePassenger } from './BundlePassenger';
import { bundleTitle, ignoreTexts } from './bundleTexts';
import { ProposalSheet } from './ProposalSheet';
import { useBundleOffer } from './useBundleOffer';

const MOST_ROWS = 6;

/**
 * The passengers that the service recommends: a group, or a single one. The card appears over any
 * of the driver's screens except the operation screen, which shows requests itself.
 */
export function GlobalCandidateOffer() {
  const { styles } = useThemed(sheet);
  const { bundle, busy, message, confirming, accept, ignore, hide, ask } = useBundleOffer();
  if (!bundle) return null;
  const question = ignoreTexts(bundle);
  return (
    <ProposalSheet
      badge="AUTOPILOTO KELTO"
      icon="sparkles"
      title={bundleTitle(bundle)}
      caption="Kelto optimizó esta combinación para tu vuelta. Tú decides si la aceptas."
      message={message}
      offer={bundle.batchId}
      onHide={hide}
      actions={
        <>
          <AcceptButton
            label="Agregar grupo recomendado"
            note="Kelto ordenará las recogidas y bajadas"
            busy={busy}
            onPress={accept}
          />
          <Button
            kind="quiet"
            maxFontSizeMultiplier={1.2}
            label={question.button}
            disabled={busy}
            onPress={() => ask(true)}
          />
          <Text maxFontSizeMultiplier={1.2} style={styles.hint}>
            La X solo oculta esta recomendación. Ignorar la libera para otro Kelto.
          </Text>
        </>
      }
      question={
        confirming && (
          <>
            <Text accessibilityRole="header" style={styles.questionTitle}>
              {question.title}
            </Text>
            <Text style={styles.questionText}>{question.message}</Text>
            <View style={styles.answers}>
              <Button
                kind="quiet"
                label="Cancelar"
                disabled={busy}
                onPress={() => ask(false)}
                style={styles.answer}
              />
              <Button
                kind="danger"
                label="Sí, ignorar"
                loading={busy}
                onPress={ignore}
                style={styles.answer}
              />
            </View>
          </>
        )
      }
    >
      <Occupancy bundle={bundle} />
      <View>
        {bundle.candidates.slice(0, MOST_ROWS).map((candidate, index) => (
          <BundlePassenger key={candidate.requestId} candidate={candidate} position={index + 1} />
        ))}
      </View>
      <Figures bundle={bundle} />
    </ProposalSheet>
  );
}

function Occupancy({ bundle }: { bundle: KnownBundle }) {
  const { styles } = useThemed(sheet);
  const { recommendedSeats, seatsAvailable, totalDetourMinutes } = bundle;
  return (
    <View accessible style={styles.block}>
      <Text style={styles.eyebrow}>OCUPACIÓN RECOMENDADA</Text>
      <Text style={styles.seats}>
        {recommendedSeats}/{seatsAvailable} puestos
      </Text>
      <Text style={styles.note}>+{totalDetourMinutes} min de desvío total estimado</Text>
    </View>
  );
}

function Figures({ bundle: { maxPickupEtaMinutes, seatsAfterAccept } }: { bundle: KnownBundle }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.figures}>
      <Figure
        value={maxPickupEtaMinutes ? `${maxPickupEtaMinutes} min` : '—'}
        label="máx. recogida"
      />
      <Figure value={`${seatsAfterAccept}`} label="quedan libres" />
    </View>
  );
}

function Figure({ value, label }: { value: string; label: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View accessible style={styles.figure}>
      <Text style={styles.value}>{value}</Text>
      <Text style={styles.note}>{label}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: { gap: 2, padding: 14, borderRadius: 18, backgroundColor: c.softLime },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  seats: { ...texts.title, color: c.text },
  note: { ...texts.note, color: c.muted },
  figures: { flexDirection: 'row', gap: 8 },
  figure: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 10,
    paddingHorizontal: 6,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
  },
  value: { ...texts.section, color: c.text },
  hint: { ...texts.note, textAlign: 'center', color: c.muted },
  questionTitle: { ...texts.title, textAlign: 'center', color: c.text },
  questionText: {
    ...texts.body,
    fontSize: 14,
    lineHeight: 21,
    textAlign: 'center',
    color: c.muted,
  },
  answers: { flexDirection: 'row', gap: 10, marginTop: 8 },
  answer: { flex: 1 },
}));
