import { systemAlert } from '@/device/system-alert';

const dialog = () => document.querySelector<HTMLElement>('[role=alertdialog]');

afterEach(() => document.body.replaceChildren());

test('the browser shows a real dialog and answers with the button that was pressed', () => {
  const onPress = jest.fn();
  systemAlert.show('Ubicación', 'Kelto usa tu ubicación.', [
    { text: 'Ahora no' },
    { text: 'Continuar', onPress },
  ]);
  const [, accept] = dialog()!.querySelectorAll('button');
  expect(document.activeElement).toBe(accept);
  expect(document.getElementById(dialog()!.getAttribute('aria-labelledby')!)?.textContent).toBe(
    'Ubicación',
  );
  accept!.click();
  accept!.click();
  expect(onPress).toHaveBeenCalledTimes(1);
  expect(dialog()).toBeNull();
});

test('Escape closes only a cancelable alert', () => {
  const onDismiss = jest.fn();
  const escape = () => dialog()!.dispatchEvent(new Event('cancel', { cancelable: true }));
  systemAlert.show('Aviso', undefined, [], { onDismiss });
  escape();
  expect(dialog()!.textContent).toContain('OK');
  dialog()!.querySelector('button')!.click();
  expect(onDismiss).not.toHaveBeenCalled();

  systemAlert.show('Aviso', undefined, [], { cancelable: true, onDismiss });
  escape();
  expect(dialog()).toBeNull();
  expect(onDismiss).toHaveBeenCalledTimes(1);
});
