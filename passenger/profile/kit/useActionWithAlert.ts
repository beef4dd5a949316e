import { messageOf, useAction } from '@/core/tools/useAction';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

export const tellFailure = (failure: unknown) =>
  KeltoAlert.alert('No pudimos completar la acción', messageOf(failure));

/**
 * Runs one action at a time, for pages without a place for its failure. A dialog reports it
 * instead.
 */
export function useActionWithAlert() {
  const { busy, run } = useAction();
  return { busy, run: (action: () => Promise<unknown>) => run(() => action().catch(tellFailure)) };
}
