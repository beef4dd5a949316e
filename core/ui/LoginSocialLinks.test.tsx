/*
 * Checks the social links on a simulated phone, which is reset before each test: what they open,
 * what happens when opening fails, and that they give way to the keyboard.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';

import { keyboardControls } from '@/device/keyboard/index.simulated';
import { linksControls } from '@/device/links/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { systemAlertControls } from '@/device/system-alert/index.simulated';

import { LOGIN_SOCIALS, LoginSocialLinks } from './LoginSocialLinks';

beforeEach(resetPhone);

test('each link opens its page, and a phone that can’t open it shows an error', async () => {
  render(<LoginSocialLinks />);
  for (const link of screen.getAllByRole('link')) fireEvent.press(link);
  // The list must match in order as well, since the links are pressed in the order they are
  // rendered.
  expect(linksControls.opened()).toEqual(LOGIN_SOCIALS.map(({ url }) => url));
  expect(systemAlertControls.shown()).toBeNull();

  // From here on the simulated phone has nothing that opens `https:` addresses.
  linksControls.setMissing(['https:']);
  fireEvent.press(screen.getByLabelText('Abrir X de Kelto'));
  // The alert comes from a rejected promise, so it appears some time after the press.
  await waitFor(() =>
    expect(systemAlertControls.shown()).toMatchObject({
      title: 'No pudimos abrir el enlace',
      message: 'Intenta nuevamente en unos segundos.',
    }),
  );
});

test('the links make room for the keyboard', () => {
  render(<LoginSocialLinks />);
  act(keyboardControls.show);
  expect(screen.queryAllByRole('link')).toEqual([]);
  act(keyboardControls.hide);
  expect(screen.getAllByRole('link')).toHaveLength(4);
});
