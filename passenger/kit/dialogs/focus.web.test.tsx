import { act } from 'react';

import { RegistrationCityPicker } from '@/passenger/shell/auth/RegistrationCityPicker';
import { show } from '@/testing/browserPage';

import { LogoutConfirmModal } from './LogoutConfirmModal';

// Icons wait for a font that never comes.
jest.mock('@/core/ui/Icon', () => ({ Icon: () => null }));

/** The tests' browser draws nothing and so never ends an animation. */
function hasFadedIn() {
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
])('the keyboard starts on "%s" and not on the page behind', async (name, dialog) => {
  await show(dialog(false));
  await show(dialog(true));
  await act(async () => hasFadedIn());
  const { activeElement } = document;
  expect(activeElement?.getAttribute('aria-label') ?? activeElement?.textContent).toBe(name);
});
