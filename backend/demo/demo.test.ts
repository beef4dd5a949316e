import type { DemoSession } from '@/domain/rides';

import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400, devLevers: true });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

async function lever(body: object) {
  const response = await fetch(`${service.url}/dev/demo-session`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: 'pasajera@example.com', ...body }),
  });
  expect(response.status).toBe(200);
}
const sessionOf = async ({ call }: Person): Promise<DemoSession | null> =>
  (await call('GET', '/client/kelto/demo-session?publicDemo=1')).data.session;

test('only the passenger of a trial run sees its moving vehicles, until the run ends', async () => {
  await lever({ scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 5 });
  const first = await sessionOf(passenger);
  expect(first?.fleet?.map(({ id, direction }) => `${id} ${direction}`)).toEqual([
    'demo-kelto-1 IDA',
    'demo-kelto-2 IDA',
    'demo-kelto-3 VUELTA',
    'demo-kelto-4 VUELTA',
  ]);
  const zones = first?.route.directions.map(({ targetZoneId }) => targetZoneId);
  expect(zones).toEqual([first?.fleet?.[0]?.targetZoneId, first?.fleet?.[2]?.targetZoneId]);
  expect(await sessionOf(await signIn(service, 'mixta'))).toBeNull();

  const access = `/client/kelto/demo-access?direction=IDA&lat=9.75&lng=-63.176&runId=`;
  const { data } = await passenger.call('GET', access + first?.runId);
  expect(data).toMatchObject({ direction: 'IDA', corridorAccess: { outsideCorridor: true } });
  expect((await passenger.call('GET', `${access}demo-otra`)).status).toBe(404);

  await service.clock.advance(10_000);
  const later = await sessionOf(passenger);
  expect(later?.fleet?.[0]?.lat).not.toBe(first?.fleet?.[0]?.lat);
  await service.clock.advance(5 * 60_000);
  expect(await sessionOf(passenger)).toBeNull();

  await lever({ scope: 'INDIVIDUAL', direction: 'VUELTA', presentation: true });
  const presented = await sessionOf(passenger);
  expect(presented).toMatchObject({ presentation: true, direction: 'VUELTA' });
  expect(presented?.fleet).toHaveLength(2);
  await lever({ scope: 'PUBLIC', presentation: true });
  expect(await sessionOf(passenger)).toMatchObject({ scope: 'PUBLIC', presentation: false });
  await lever({ end: true });
  expect(await sessionOf(passenger)).toBeNull();
});
