import { messageOf, useAction } from '@/core/tools/useAction';
import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

export const tellFailure = (failure: unknown) =>
  KeltoAlert.alert('No pudimos completar la acción', messageOf(failure));

/** One action at a time, on a page without a place for its failure: a dialog tells it. */
export function useDeed() {
  const { busy, run } = useAction();
  return { busy, run: (deed: () => Promise<unknown>) => run(() => deed().catch(tellFailure)) };
}
