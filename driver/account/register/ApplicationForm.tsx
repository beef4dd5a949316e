import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent } from 'react';
import { KeyboardAvoidingView, ScrollView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { LegalConsentModal } from '@/core/ui/LegalConsentModal';
import { texts } from '@/core/ui/texts';
import { backButton } from '@/device/back-button';
import { keyboard } from '@/device/keyboard';
import { PageHeader } from '@/driver/kit/PageHeader';

import type { KnownApplication } from '../knownApplication';
import type { Draft } from './draft';
import { APPLICATION_STEPS, REVIEW_STEP } from './form';
import { LicenseStep } from './steps/LicenseStep';
import { PayoutStep } from './steps/PayoutStep';
import { PersonalStep } from './steps/PersonalStep';
import { ReviewStep } from './steps/ReviewStep';
import { VehicleStep } from './steps/VehicleStep';
import { useApplicationForm } from './useApplicationForm';

/** The largest font scale of the two buttons, which share a row. */
const LARGEST = 1.3;

const STEPS = [PersonalStep, LicenseStep, VehicleStep, PayoutStep, ReviewStep];

interface Props {
  application: KnownApplication;
  /** Whether the applicant corrects an application that was sent back or rejected. */
  isCorrection: boolean;
  /** What the applicant had entered before the system ended the app. */
  draft: Draft | null;
}

export function ApplicationForm({ application, isCorrection, draft }: Props) {
  const { styles, colors } = useThemed(sheet);
  const state = useApplicationForm(application, isCorrection, draft);
  const { step, problem, busy, back } = state;
  const Step = STEPS[step] ?? ReviewStep;
  const isLast = step === REVIEW_STEP;

  // Handle the phone's or browser's back button here, so that the form and its photos aren't lost.
  const goBack = useEffectEvent(back);
  const isOnTop = useIsFocused();
  useEffect(() => {
    if (!isOnTop) return undefined;
    return backButton.onPress(() => goBack());
  }, [isOnTop]);

  return (
    <SafeAreaView style={styles.page}>
      <KeyboardAvoidingView behavior="padding" style={styles.column}>
        <PageHeader
          eyebrow={isCorrection ? 'CORREGIR POSTULACIÓN' : 'SOLICITUD DE CONDUCTOR'}
          title={APPLICATION_STEPS[step] ?? ''}
          disabled={busy}
          onBack={back}
        >
          <Text maxFontSizeMultiplier={1.2} style={styles.counter}>{`${step + 1} / 5`}</Text>
        </PageHeader>
        <View
          accessible
          accessibilityRole="image"
          accessibilityLabel={`Paso ${step + 1} de 5`}
          style={styles.progress}
        >
          {APPLICATION_STEPS.map((name, index) => (
            <View key={name} style={[styles.segment, index <= step && styles.lit]} />
          ))}
        </View>

        <ScrollView
          // Start each step at the top.
          key={step}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={keyboard.dismissMode}
          showsVerticalScrollIndicator={false}
          style={styles.scroll}
          contentContainerStyle={styles.content}
        >
          <Step {...state} />
        </ScrollView>

        <View style={styles.footer}>
          {!!problem && (
            <View {...ANNOUNCED_ERROR} style={styles.problem}>
              <Icon name="alert-circle" size={20} color={colors.danger} />
              <Text style={styles.problemText}>{problem}</Text>
            </View>
          )}
          <View style={styles.buttons}>
            <Button
              large
              kind="quiet"
              icon="arrow-back"
              label={step === 0 ? 'Salir' : 'Atrás'}
              maxFontSizeMultiplier={LARGEST}
              disabled={busy}
              onPress={back}
            />
            <Button
              large
              icon={isLast ? 'send' : 'arrow-forward'}
              iconSide="after"
              label={
                !isLast ? 'Continuar' : isCorrection ? 'Reenviar postulación' : 'Enviar postulación'
              }
              maxFontSizeMultiplier={LARGEST}
              loading={busy || (isLast && state.isShrinking)}
              onPress={isLast ? () => void state.submit() : state.next}
              style={styles.main}
            />
          </View>
        </View>
        {/* Block the form for a moment after each step, so that a second tap doesn't press the
            next button. */}
        <FirstMoment of={step} />
      </KeyboardAvoidingView>
      <LegalConsentModal
        visible={state.isConsentOpen}
        type="DRIVER_TERMS"
        onClose={state.closeConsent}
        onAccept={state.acceptTerms}
      />
    </SafeAreaView>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center' },
  counter: { ...texts.strong, color: c.muted },
  progress: { flexDirection: 'row', gap: 6, paddingHorizontal: 14, paddingBottom: 10 },
  segment: { flex: 1, height: 5, borderRadius: 3, backgroundColor: c.line },
  lit: { backgroundColor: c.lime },
  scroll: { flex: 1 },
  content: { gap: 11, padding: 14, paddingTop: 4 },
  footer: {
    gap: 10,
    padding: 14,
    paddingTop: 11,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.surface,
  },
  problem: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    padding: 11,
    borderRadius: 14,
    backgroundColor: c.dangerSoft,
  },
  problemText: { ...texts.label, flex: 1, lineHeight: 18, color: c.text },
  buttons: { flexDirection: 'row', gap: 10 },
  main: { flex: 1 },
}));
