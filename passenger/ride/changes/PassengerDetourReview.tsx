import { Spinner } from '@/core/ui/Spinner';

import { TripCard, TripRow } from './TripCard';
import { type RouteAnswer, useDetourReview } from './useDetourReview';

const ANSWERS: { answer: RouteAnswer; label: string }[] = [
  { answer: 'REQUESTED_DETOUR', label: 'Sí, solicité un desvío' },
  { answer: 'NO_REQUEST', label: 'No solicité ningún cambio' },
  {
    answer: 'EXTRA_PAYMENT_REQUESTED',
    label: 'Me pidieron un pago adicional por fuera de KELTO',
  },
  { answer: 'UNSURE', label: 'No estoy seguro' },
];

/** Asks a passenger privately why their vehicle has left its trayecto. */
export function PassengerDetourReview({ requestId }: { requestId: string }) {
  const { isAsked, hasAnswered, busy, sending, error, respond } = useDetourReview(requestId);
  if (!isAsked) {
    return (
      hasAnswered && (
        <TripCard
          icon="checkmark"
          tone="done"
          title="Respuesta recibida por KELTO. Tu tarifa no ha cambiado."
        />
      )
    );
  }
  return (
    <TripCard
      icon="git-branch-outline"
      tone="asks"
      title="Verifica tu recorrido"
      text="Detectamos una posible salida del trayecto. ¿Solicitaste algún cambio? Tu respuesta es privada para el equipo de KELTO y no genera cobros automáticos."
      error={error}
    >
      {ANSWERS.map(({ answer, label }) => (
        <TripRow
          key={answer}
          title={label}
          end={answer === sending && <Spinner size="small" />}
          disabled={busy}
          onPress={() => void respond(answer)}
        />
      ))}
    </TripCard>
  );
}
