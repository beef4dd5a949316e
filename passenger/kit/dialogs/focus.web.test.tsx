/*
 * Checks in a simulated browser that opening a dialog moves the keyboard focus to its first
 * control, for two dialogs that are built differently.
 */
import { act } from 'react';

import { RegistrationCityPicker } from '@/passenger/shell/auth/RegistrationCityPicker';
import { show } from '@/testing/browserPage';

import { LogoutConfirmModal } from './LogoutConfirmModal';

// Icons wait for a font that never loads here.
jest.mock('@/core/ui/Icon', () => ({ Icon: () => null }));

/** The simulated browser draws nothing, so its animations never end by themselves. */
function hasFadedIn() {
  // The event goes to each div, so the test needn't know which one is animated.
  for (const element of document.querySelectorAll('div')) {
    element.dispatchEvent(new Event('animationend', { bubbles: true }));
  }
}

const noop = () => undefined;
const nothing = { selectedState: '', selectedCity: '' };

test.each([
  [
    'Cerrar',
    (visible: boolean) => (
      <RegistrationCityPicker {...nothing} visible={visible} onClose={noop} onSelect={noop} />
    ),
  ],
  [
    'Cancelar',
    (visible: boolean) => <LogoutConfirmModal visible={visible} onCancel={noop} onConfirm={noop} />,
  ],
])('the keyboard focus starts on "%s" and not on the page behind', async (name, dialog) => {
  // The dialog is first rendered closed, so that the focus has to move when it opens.
  await show(dialog(false));
  await show(dialog(true));
  await act(async () => hasFadedIn());
  const { activeElement } = document;
  // An icon button is known by its `aria-label`, a button with words by its text.
  expect(activeElement?.getAttribute('aria-label') ?? activeElement?.textContent).toBe(name);
});
