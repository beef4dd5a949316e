import { request } from 'node:http';

import { startService } from '../service';
import type { Service } from '../service';
import { payLastTrip, signIn } from '../testing/people';
import type { Person } from '../testing/people';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0 });
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/**
 * Begins a call on a connection so slow that other calls finish before its body has arrived. The
 * returned function sends the rest.
 */
async function begin({ token }: Person, path: string, body: object) {
  const text = JSON.stringify(body);
  const call = request(service.apiUrl + path, {
    method: 'POST',
    headers: {
      authorization: `Bearer ${token}`,
      'content-type': 'application/json',
      'content-length': Buffer.byteLength(text),
    },
  });
  const status = new Promise<number | undefined>((resolve, reject) => {
    call.on('response', (response) => resolve(response.resume().statusCode));
    call.on('error', reject);
  });
  const known = service.faults.calls(path);
  call.write(text.slice(0, 10));
  while (service.faults.calls(path) === known) await new Promise(setImmediate);
  return () => {
    call.end(text.slice(10));
    return status;
  };
}

async function photoOf(url: string) {
  const bytes = Buffer.from(await (await fetch(url)).arrayBuffer());
  return { imageBase64: bytes.toString('base64'), mimeType: 'image/png' };
}

test('a slow photo upload doesn’t bring back the former payout account', async () => {
  const driver = await signIn(service, 'mixta');
  const photo = await photoOf((await driver.call('GET', '/driver/me')).data.avatarUrl);
  const { complete: _, ...own } = (await driver.call('GET', '/driver/finance')).data.payout;
  const payout = { ...own, holderName: 'Nueva' };

  const finish = await begin(driver, '/driver/profile/photo', photo);
  await driver.call('PUT', '/driver/payout', payout);
  expect(await finish()).toBe(200);
  expect((await driver.call('GET', '/driver/finance')).data.payout).toMatchObject(payout);
});

test('a recharge that arrives after its account was deleted is refused', async () => {
  payLastTrip(service);
  const person = await signIn(service, 'pasajera');
  const wanted = { purpose: 'WALLET', amountUsd: 5 };
  const finish = await begin(person, '/client/recharge-orders', wanted);
  const goodbye = { password: service.seeds.password, confirmation: 'ELIMINAR' };
  expect((await person.call('DELETE', '/client/account', goodbye)).status).toBe(200);
  expect(await finish()).toBe(401);
  const open = service.world
    .ordersOf('cuenta-pasajera')
    .filter(({ status }) => status === 'PENDING');
  expect(open).toEqual([]);
});
