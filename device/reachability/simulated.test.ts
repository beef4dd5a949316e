/*
 * Checks that losing the simulated connection fails running and new requests, and that requests
 * succeed again once it is back.
 */
import { serviceInTests } from '@/testing/serviceInTests';

import { reachabilityControls } from './index.simulated';

const service = serviceInTests();
afterEach(() => reachabilityControls.set(true));

test('when the connection is lost, running requests fail, and so do new ones', async () => {
  const ask = () => fetch(`${service.apiUrl}/app-update`).then(({ status }) => status);
  expect(await ask()).toBe(200);
  // The delay keeps the next request unanswered until the connection is cut two lines below.
  service.faults.next('/app-update', { delayMs: 300 });
  const onItsWay = ask();
  reachabilityControls.set(false);
  await expect(onItsWay).rejects.toThrow(TypeError);
  await expect(ask()).rejects.toThrow(TypeError);
  reachabilityControls.set(true);
  expect(await ask()).toBe(200);
});
