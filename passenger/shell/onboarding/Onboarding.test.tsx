/*
 * Drives the guide through its buttons and step label, with simulated location, motion and secure
 * storage. The tests open the screen beside the routes it can lead to, press their way through,
 * and check the route reached, the saved flag and the number of permission prompts. Motion is
 * reduced before each test, so that pages turn without a fade; the double-tap test turns it back
 * on.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { locationControls } from '@/device/location/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { secureStoreControls } from '@/device/secure-store/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { onboardingComplete } from '../onboardingFlag';
import { Onboarding } from './Onboarding';

serviceInTests();
beforeEach(() => {
  motionControls.setReduced(true);
});

const openGuide = () =>
  openScreen('passenger/onboarding', Onboarding, {
    neighbours: ['passenger/login', 'passenger/(tabs)/index', 'mode'],
  });

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

async function turnToEnd() {
  // Waits for each step's label before the next press, because a press made while a page is still
  // turning is dropped.
  for (const page of [2, 3, 4]) {
    press('Continuar');
    await screen.findByLabelText(`Paso ${page} de 4`);
  }
}

test('a double tap turns only one page, and the new page can be seen', async () => {
  // With motion on, the first turn holds the lock for the whole fade, so the second press falls
  // into it.
  motionControls.setReduced(false);
  await openGuide();
  press('Continuar');
  press('Continuar');
  // An element at opacity 0 isn't visible, so this also waits for the new page to begin fading in.
  await waitFor(() => expect(screen.getByText('Elige adónde quieres ir')).toBeVisible());
  screen.getByLabelText('Paso 2 de 4');
});

test('the location permission is asked for only after a press on its button at the end', async () => {
  const { leadsTo } = await openGuide();
  await turnToEnd();
  expect(screen.queryByText('Omitir')).toBeNull();
  locationControls.answerPermission('deny');
  press('Permitir ubicación');
  // Read without waiting: the label changes with the press itself, before the permission is
  // answered.
  screen.getByText('Preparando…');
  await leadsTo('/passenger/login');
  expect(locationControls.promptsShown().foreground).toBe(1);
  expect(await onboardingComplete()).toBe(true);
});

test.each([
  ['pasajera@example.com', '/passenger'],
  ['conductor@example.com', '/mode'],
])('%s skips the guide and lands on %s', async (email, path) => {
  const { signIn, leadsTo } = await openGuide();
  await signIn(email);
  press('Omitir');
  await leadsTo(path);
  expect(locationControls.promptsShown().foreground).toBe(0);
  expect(await onboardingComplete()).toBe(true);
});

test('if the end of the guide can’t be saved, the page stays and the same button works again', async () => {
  const { leadsTo } = await openGuide();
  await turnToEnd();
  secureStoreControls.failWith('full');
  press('Ahora no');
  await screen.findByText('No se pudo guardar la guía. Intenta nuevamente.');
  secureStoreControls.failWith(null);
  press('Ahora no');
  await leadsTo('/passenger/login');
});
