import { SafeDialogModal } from '@/core/ui/SafeDialogModal';

import { FareOutcome } from './FareOutcome';
import { FareQuestion } from './FareQuestion';
import type { useFareCharge } from './useFareCharge';

/** A driver's charge, on top of any screen. The phone's back button doesn't close it. */
export default function FareDialog(fare: ReturnType<typeof useFareCharge>) {
  const { charge, preview, isAnswering, result, answer, close } = fare;
  return (
    <SafeDialogModal
      visible
      animationType="fade"
      contentOwnsInsets
      aria-label={result ? 'Resultado del cobro' : 'Solicitud de cobro'}
      news={result ?? charge?.id}
      onRequestClose={() => undefined}
    >
      {result ? (
        <FareOutcome result={result} onClose={close} />
      ) : (
        charge && (
          <FareQuestion
            // Another charge gets new buttons, so that a finger on the old ones doesn't press them.
            key={charge.id}
            charge={charge}
            preview={preview}
            isAnswering={isAnswering}
            onAnswer={(accepts) => void answer(charge, accepts)}
          />
        )
      )}
    </SafeDialogModal>
  );
}
