import { waitFor } from '@testing-library/react-native';

import { backButton } from '@/device/back-button';

const heard: string[] = [];

beforeAll(() => {
  window.addEventListener('popstate', () => heard.push(window.location.pathname));
  for (const path of ['/mode', '/home', '/operation']) window.history.pushState(null, '', path);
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
  // A place that was chosen on the map adds another address of the same screen.
  window.history.pushState(null, '', '/operation?place=1');
  window.history.replaceState(null, '', '/operation?place=2');
  window.history.back();
  await waitFor(() => expect(take).toHaveBeenCalledTimes(3));
  expect(window.location.search).toBe('?place=2');
  expect(heard).toEqual([]);

  // The router uses this call when the app itself goes back.
  window.history.go(-2);
  await waitFor(() => expect(heard).toEqual(['/home']));
  stop();
  window.history.back();
  await waitFor(() => expect(heard).toEqual(['/home', '/mode']));
  expect(take).toHaveBeenCalledTimes(3);
});
