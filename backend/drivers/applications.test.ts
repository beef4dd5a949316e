import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0, devLevers: true });
});
afterAll(() => service.stop());

const decide = (email: string, status: string) =>
  fetch(`${service.url}/dev/applications`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email, status }),
  });

test('an approval gives the driver side with photo and unit at once, and once only', async () => {
  const applicant = await signIn(service, 'postulante');
  const me = async () => (await applicant.call('GET', '/auth/me')).data;
  expect(await me()).toMatchObject({
    capabilities: { driver: false },
    driverApplication: { approved: false, status: 'CHANGES_REQUIRED' },
  });

  await decide('postulante@example.com', 'APPROVED');
  expect(await me()).toMatchObject({
    capabilities: { driver: true, passenger: true },
    driverApplication: { approved: true, status: 'APPROVED' },
  });
  await applicant.call('DELETE', '/client/profile/avatar');
  const { data } = await applicant.call('GET', '/driver/me');
  expect(data.units).toMatchObject([{ status: 'OFFLINE', plate: 'AF345KE', route: null }]);
  expect((await fetch(data.avatarUrl)).status).toBe(200);

  expect((await decide('postulante@example.com', 'REJECTED')).status).toBe(409);
  expect((await decide('pasajera@example.com', 'APPROVED')).status).toBe(409);
});
