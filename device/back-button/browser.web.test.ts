import { waitFor } from '@testing-library/react-native';

import { backButton } from '@/device/back-button';

import { setShownPath } from './index.web';

const heard: string[] = [];

beforeAll(() => {
  window.addEventListener('popstate', () => heard.push(window.location.pathname));
  for (const path of ['/mode', '/home', '/operation']) window.history.pushState(null, '', path);
  setShownPath('/operation');
});

test('the router doesn’t hear of presses that a screen handles', async () => {
  const take = jest.fn(() => window.location.pathname);
  const stop = backButton.onPress(take);
  // A long press on the button can go back several addresses at once.
  for (const steps of [1, 2]) {
    for (let step = 0; step < steps; step += 1) window.history.back();
    await waitFor(() => expect(take).toHaveBeenCalledTimes(steps));
    expect(take).toHaveLastReturnedWith('/operation');
  }
  expect(heard).toEqual([]);

  // The app itself goes back. The router shows the other screen first, and then changes the address.
  setShownPath('/home');
  window.history.go(-1);
  await waitFor(() => expect(heard).toEqual(['/home']));
  stop();
  window.history.back();
  await waitFor(() => expect(heard).toEqual(['/home', '/mode']));
  expect(take).toHaveBeenCalledTimes(2);
});
