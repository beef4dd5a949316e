import { button, element } from './elements';

/** Buttons that ask the service for something, and the element that shows its refusal. */
export function actions() {
  const refusal = element('p', { role: 'status' });
  const run = (act: () => Promise<unknown>) => {
    refusal.textContent = '';
    act().catch((error: Error) => {
      refusal.textContent = error.message;
    });
  };
  return {
    refusal,
    run,
    action: (text: string, act: () => Promise<unknown>) => button(text, () => run(act)),
  };
}
