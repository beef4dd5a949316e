import { newAccount } from '@/backend/accounts/account';
import { sites } from '@/backend/desk/sites';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { type Service, startService } from '@/backend/service';
import type { Settings } from '@/backend/settings';
import { signIn as signInByCall } from '@/backend/testing/people';
import { directionsOf } from '@/backend/town/trayectos';
import { launchBrowser, openScreen, type Screen, type Site } from '@/e2e/browser';
import { signIn } from '@/e2e/signIn';

import { guideSeen } from './screens';

const PASSWORD = 'measured';
const ROUTE = 'trayecto-t-01';
const UNIT = 'unidad-mixta';
const [THERE] = directionsOf(ROUTE);
const LINE = THERE?.line ?? [];

export const HOME = '/passenger';
export const OPERATION = `/operation?unitId=${UNIT}`;

export type Town = Awaited<ReturnType<typeof openTown>>;

/** Starts the service with its pages. People can sign in, and stand where vehicles pass. */
export async function openTown(settings: Partial<Settings> = {}) {
  const service = await startService({
    port: 0,
    seedPassword: PASSWORD,
    sites: sites(),
    ...settings,
  });
  const { port } = new URL(service.url);
  const browser = await launchBrowser();

  return {
    service,
    /**
     * Signs somebody in and opens a screen. The site `web` has the browser's operation screen, and
     * `driver` has the phone's.
     */
    async open(site: Site, who: string, path: string) {
      const screen = await openScreen(browser, { site, port, path: '/login' });
      await settle(screen);
      await signIn(screen, `${who}@example.com`, PASSWORD);
      await screen.page.goto(new URL(path, screen.page.url()).href);
      // Skips the guided tour, which a regular user has seen.
      if (path === HOME) await screen.page.getByText('Omitir').click();
      return screen.page;
    },
    async close() {
      await browser.close();
      await service.stop();
    },
  };
}

/** Answers what the app would ask a new user. */
async function settle({ page, app, hand }: Screen) {
  if (app !== page.mainFrame()) {
    await hand('location', 'setPermission', 'granted', 'granted');
    await hand('notifications', 'setPermission', 'denied');
    return;
  }
  const { lat: latitude, lng: longitude } = LINE[15] ?? { lat: 0, lng: 0 };
  await page.evaluate((key) => localStorage.setItem(key, '1'), guideSeen);
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude, longitude, accuracy: 6 });
}

/** Starts the workday of a car, which stands on its trayecto. */
export async function startDay(service: Service): Promise<void> {
  const { call } = await signInByCall(service, 'mixta', PASSWORD);
  await call('POST', `/driver/units/${UNIT}/start`, { routeId: ROUTE, ...LINE[5] });
  const answer = await call('POST', `/driver/units/${UNIT}/kelto-journey`, {
    targetZoneId: THERE?.zoneId,
  });
  if (answer.status >= 300) throw new Error(`The driver can't begin: ${answer.message}`);
}

/** Creates people along the trayecto who all ask for a ride that this car could take. */
export function askForSeats({ world }: Service, people: number): void {
  for (let index = 0; index < people; index += 1) {
    const id = `cuenta-${index}`;
    world.accounts.add(
      newAccount({
        id,
        name: `Pasajera ${index + 1}`,
        email: `${index}@example.com`,
        phone: `0412000${1000 + index}`,
        passwordHash: '',
        createdAt: world.clock.now(),
      }),
    );
    const place = { ...(LINE[16 + index] ?? { lat: 0, lng: 0 }), label: `Parada ${index + 1}` };
    createRide(world, id, sampleRide({ origin: place, meetingPoint: place }));
  }
}
