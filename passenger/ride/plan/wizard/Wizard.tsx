import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';

import { FirstMoment } from '@/core/ui/FirstMoment';
import { useCaughtFocus } from '@/core/ui/useCaughtFocus';
import { OfflineBar } from '@/passenger/kit/OfflineBar';

import { WizardHead } from '../face/Header';
import { useMessage, usePlan } from '../plannerContext';
import { isQuickDock } from '../quoteFigures';
import { Confirmation } from './Confirmation';
import { Dock } from './Dock';
import { FareBar } from './FareBar';
import { Note } from './Note';
import { Options } from './Options';
import { PaymentGrid } from './PaymentGrid';
import { useQuoteTrouble } from './QuoteTrouble';
import { StepOne } from './StepOne';

/**
 * The steps of a request. The header and the buttons stay in place, and what is between them
 * scrolls.
 */
export function Wizard({ above }: { above: ReactNode }) {
  const { height } = useWindowDimensions();
  const step = usePlan((state) => state.step);
  const isQuick = usePlan(isQuickDock);
  const message = useMessage();
  const side = height < 900 ? 12 : height < 960 ? 14 : 16;
  const { area, target } = useCaughtFocus(step);
  const trouble = useQuoteTrouble();
  const isToldHere = !isQuick && message !== '' && message !== trouble;
  return (
    <View {...area} style={styles.shell}>
      <View ref={target} tabIndex={-1} style={{ paddingHorizontal: side }}>
        <OfflineBar />
        <WizardHead />
      </View>
      <ScrollView
        // Start each step at the top.
        key={`kelto-step-${step}`}
        nestedScrollEnabled
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={styles.scroll}
        contentContainerStyle={[styles.body, { paddingHorizontal: side }]}
      >
        {above}
        {step === 1 && !isQuick && <StepOne />}
        {(step === 2 || isQuick) && <Options />}
        {(step === 3 || isQuick) && <PaymentGrid />}
        {step === 4 && !isQuick && <Confirmation />}
        {(step === 2 || isQuick) && <FareBar />}
      </ScrollView>
      {isToldHere && (
        <View style={{ paddingHorizontal: side }}>
          <Note icon="warning-outline" tone="warning">
            {message}
          </Note>
        </View>
      )}
      <Dock />
      {/* After "Editar ruta", a second tap must not press "Usar mi ubicación", which would
          replace the pickup chosen on the map. */}
      <FirstMoment of={step} />
    </View>
  );
}

const styles = StyleSheet.create({
  shell: { flex: 1, gap: 8 },
  scroll: { flex: 1 },
  body: { flexGrow: 1, gap: 9, paddingBottom: 10 },
});
