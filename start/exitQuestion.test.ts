/*
 * Checks which paths count as root: `/passenger/(tabs)/routes/index` reduces to `passenger/routes`
 * and asks, while `/passenger/routes/7` keeps its number and doesn't.
 */
import { isExitRootScreen } from './exitQuestion';

test.each([
  ['/mode', true],
  ['/home', true],
  ['/passenger/(tabs)', true],
  ['/passenger/(tabs)/routes/index', true],
  ['/passenger/profile/', true],
  ['/', false],
  ['/login', false],
  ['/operation', false],
  ['/passenger/routes/7', false],
  ['/passenger/profile/wallet', false],
])('the back button on %s asks before it leaves: %s', (path, asks) => {
  expect(isExitRootScreen(path)).toBe(asks);
});
