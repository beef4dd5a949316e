import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon, type IconName } from '@/core/ui/Icon';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { SafeDialogModal } from '@/core/ui/SafeDialogModal';
import { texts } from '@/core/ui/texts';
import { km, motionBreakdown, motionSummary } from '@/driver/journey/motionTexts';
import { durationText } from '@/driver/kit/formats';
import { useTones } from '@/driver/kit/useTones';

import { useActions, useOperation } from './operationContext';
import { useLeave } from './useLeave';

/** The summary of the workday. Its only button leads home. */
export function DaySummary() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const { closeSummary } = useActions();
  const { goHome } = useLeave();
  const summary = useOperation((state) => state.summary);
  if (!summary) return null;
  const { activeMinutes, keltoMotion: motion, passengersBoarded, passengersExited } = summary;
  const isMeasured = Boolean(motion?.trustedSamples);
  return (
    <SafeDialogModal
      visible
      animationType="slide"
      aria-label="Resumen del recorrido"
      onRequestClose={() => undefined}
    >
      <KeltoBackground />
      <ScrollView contentContainerStyle={styles.page}>
        <Icon name="checkmark-circle" size={76} color={tones.good} style={styles.mark} />
        <Text style={styles.kicker}>JORNADA FINALIZADA</Text>
        <Text accessibilityRole="header" style={styles.title}>
          Resumen del recorrido
        </Text>
        <View style={styles.grid}>
          <SummaryCell
            icon="time-outline"
            value={durationText(activeMinutes)}
            label="Tiempo activo"
          />
          <SummaryCell
            icon="navigate-outline"
            value={isMeasured ? km(motion?.totalMeters) : '—'}
            label="Km GPS verificados"
          />
          <SummaryCell
            icon="people-outline"
            value={String(passengersBoarded ?? 0)}
            label="Recogidos"
          />
          <SummaryCell
            icon="exit-outline"
            value={String(passengersExited ?? 0)}
            label="Completados"
          />
        </View>
        {isMeasured ? (
          <View>
            <Text style={styles.motion}>
              {motionSummary(motion)} · {motion?.completedLegs ?? 0} tramos completos
            </Text>
            <Text style={styles.muted}>{motionBreakdown(motion)}</Text>
          </View>
        ) : (
          <Text style={styles.muted}>Sin medición verificada de esta jornada.</Text>
        )}
        <Gross dollars={summary.grossUsd} />
      </ScrollView>
      <Button
        large
        label="Volver al inicio"
        onPress={() => {
          closeSummary();
          goHome();
        }}
        style={styles.way}
      />
    </SafeDialogModal>
  );
}

function Gross({ dollars }: { dollars: unknown }) {
  const { styles } = useThemed(sheet);
  if (typeof dollars !== 'number' || !Number.isFinite(dollars) || dollars < 0) return null;
  return (
    <View style={styles.gross}>
      <Text style={styles.grossTitle}>Importe bruto registrado: ${dollars.toFixed(2)}</Text>
      <Text style={styles.grossNote}>
        Total antes de descuentos. No es dinero disponible para retirar.
      </Text>
    </View>
  );
}

export function SummaryCell(props: { icon: IconName; value: string; label: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View accessible style={styles.cell}>
      <Icon name={props.icon} size={20} color={colors.navy} />
      <Text style={styles.value}>{props.value}</Text>
      <Text maxFontSizeMultiplier={1.2} style={styles.label}>
        {props.label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flexGrow: 1, justifyContent: 'center', gap: 14, padding: 22 },
  way: { marginHorizontal: 22, marginTop: 8, marginBottom: 22 },
  mark: { alignSelf: 'center' },
  kicker: { ...texts.eyebrow, fontSize: 12, textAlign: 'center', color: c.text },
  title: { fontFamily: fonts.black, fontSize: 26, textAlign: 'center', color: c.text },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  cell: {
    ...bordered(c),
    flexGrow: 1,
    flexBasis: '45%',
    gap: 4,
    padding: 16,
    borderRadius: 18,
  },
  value: { fontFamily: fonts.black, fontSize: 24, color: c.text },
  label: { ...texts.body, fontSize: 14, color: c.muted },
  motion: { ...texts.strong, fontSize: 15, textAlign: 'center', color: c.text },
  muted: { ...texts.body, textAlign: 'center', color: c.muted },
  gross: { gap: 3, padding: 16, borderRadius: 18, backgroundColor: c.successSoft },
  grossTitle: { ...texts.strong, fontSize: 16, color: c.text },
  grossNote: { ...texts.note, color: c.muted },
}));
