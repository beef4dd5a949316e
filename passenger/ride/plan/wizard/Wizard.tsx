import type { ReactNode, Ref } from 'react';
import {
  type LayoutChangeEvent,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { FirstMoment } from '@/core/ui/FirstMoment';
import { useCaughtFocus } from '@/core/ui/useCaughtFocus';
import { useKeyboardIsOpen } from '@/core/ui/useKeyboardIsOpen';
import { OfflineBar } from '@/passenger/kit/OfflineBar';

import { WizardHead } from '../face/Header';
import { usePlan } from '../plannerContext';
import { isQuickDock } from '../quoteFigures';
import { Confirmation } from './Confirmation';
import { Dock } from './Dock';
import { FareBar } from './FareBar';
import { Options } from './Options';
import { PaymentGrid } from './PaymentGrid';
import { StepOne } from './StepOne';

interface Props {
  /** Whether the steps have begun. Until then, the page only has `children`. */
  isOpen: boolean;
  /** Whether the page fills the height of the screen until the steps begin. */
  fills?: boolean;
  /** The trip, above the steps. */
  children: ReactNode;
  pageRef?: Ref<ScrollView>;
  onPageLayout?: (event: LayoutChangeEvent) => void;
}

/**
 * The planner's page, which becomes the steps of a request once `isOpen`. Their header and buttons
 * stay in place, and what is between them scrolls.
 */
export function Wizard({ isOpen, fills = false, children, pageRef, onPageLayout }: Props) {
  const { height } = useWindowDimensions();
  const { bottom } = useSafeAreaInsets();
  const current = usePlan((state) => state.step);
  const step = isOpen ? current : null;
  const side = height < 900 ? 12 : height < 960 ? 14 : 16;
  const { area, target } = useCaughtFocus(step);
  const isTyping = useKeyboardIsOpen();
  return (
    <View {...area} style={[styles.shell, isOpen && styles.narrow]}>
      {isOpen && (
        <View ref={target} tabIndex={-1} style={[styles.head, { paddingHorizontal: side }]}>
          <OfflineBar />
          <WizardHead />
        </View>
      )}
      <ScrollView
        ref={pageRef}
        onLayout={onPageLayout}
        // Start each step at the top. The first one shares its fields with the page before it.
        key={`kelto-step-${step ?? 1}`}
        nestedScrollEnabled
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
        style={[styles.scroll, isTyping && styles.typing]}
        contentContainerStyle={
          isOpen
            ? [styles.body, { paddingHorizontal: side }]
            : [styles.page, fills ? styles.filled : { paddingBottom: Math.max(bottom, 8) + 24 }]
        }
      >
        {children}
        {isOpen && <Steps />}
      </ScrollView>
      {isOpen && <Dock />}
      {/* After "Editar ruta", a second tap must not press "Usar mi ubicación", which would
          replace the pickup chosen on the map. */}
      {isOpen && <FirstMoment of={step} />}
    </View>
  );
}

function Steps() {
  const step = usePlan((state) => state.step);
  const isQuick = usePlan(isQuickDock);
  return (
    <>
      {step === 1 && !isQuick && <StepOne />}
      {(step === 2 || isQuick) && <Options />}
      {(step === 3 || isQuick) && <PaymentGrid />}
      {step === 4 && !isQuick && <Confirmation />}
      {(step === 2 || isQuick) && <FareBar />}
    </>
  );
}

const styles = StyleSheet.create({
  // Without a gap, which would cut the page off before the buttons begin.
  shell: { flex: 1 },
  narrow: { width: '100%', maxWidth: 760, alignSelf: 'center' },
  head: { paddingBottom: 8 },
  scroll: { flex: 1 },
  // Room for a text field. On a small phone, the keyboard covers the buttons instead. Without the
  // keyboard, they must stay in sight, even on a phone held sideways.
  typing: { minHeight: 120 },
  body: { flexGrow: 1, gap: 9, paddingBottom: 10 },
  page: {
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    gap: 12,
    paddingHorizontal: 12,
  },
  filled: { flexGrow: 1, paddingBottom: 8 },
});
