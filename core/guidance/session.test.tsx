/*
 * Checks that ending a session works with whatever controller is registered at that moment: none,
 * one that fails, one that lacks a call, and none again after unmounting. The simulated phone logs
 * the calls in one growing list, so later expectations count on from earlier ones.
 */
import { act, render } from '@testing-library/react-native';

import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { navigationControls } from '@/device/navigation/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import { KeltoNavigationProvider } from './KeltoNavigationProvider';
import { stopKeltoNavigationSession } from './session';

const STOP = [
  'stopGuidance',
  'clearDestinations',
  'setBackgroundLocationUpdatesEnabled false',
  'stopUpdatingLocation',
];

beforeEach(resetPhone);

test('stopping a session uses the current controller, and every call that it offers', async () => {
  await stopKeltoNavigationSession();
  const app = render(
    <KeltoDriverThemeProvider>
      <KeltoNavigationProvider>{null}</KeltoNavigationProvider>
    </KeltoDriverThemeProvider>,
  );
  await act(async () => undefined);
  expect(navigationControls.calls()).toEqual([]);

  navigationControls.replaceController({ failing: ['stopGuidance'] });
  await stopKeltoNavigationSession();
  expect(navigationControls.calls()).toEqual(STOP);

  navigationControls.replaceController({ missing: ['clearDestinations'] });
  await stopKeltoNavigationSession();
  // The first stop logged four calls, so `slice(4)` leaves those of the second, which skips the
  // missing one.
  expect(navigationControls.calls().slice(4)).toEqual(STOP.filter((name) => !/clear/.test(name)));

  app.unmount();
  await stopKeltoNavigationSession();
  // Four calls and then three make seven. Unmounting took the controller away, so the last stop
  // adds none.
  expect(navigationControls.calls()).toHaveLength(7);
});
