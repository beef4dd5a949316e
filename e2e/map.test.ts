/*
 * Opens the tracking screen while the map's script fails once, retries, and then watches one
 * vehicle move by itself and with a dragged map. Positions are compared in pixels through `place`
 * and `wayFrom`, and `until` repeats a comparison until it holds. The journey then opens that
 * vehicle's route and goes from there to the planner.
 */
import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'a passenger watches vehicles on a map that loads at the second try, and opens the route of one',
  async ({ open }) => {
    const phone = await open('passenger', '/login');
    const { page } = phone;
    await phone.hand('notifications', 'setPermission', 'denied');
    await phone.hand('location', 'setPermission', 'granted', 'denied');
    await signIn(phone, 'pasajera@example.com', PASSWORD);

    // Keep this handler for the whole journey. If it were removed while a script is loading, that
    // script would never arrive.
    let refusals = 1;
    // The first request finds 1 and is refused. The next finds 0, and later ones negative numbers,
    // so they all go through.
    await page.route('**/maps/api/js*', (route) =>
      refusals-- > 0 ? route.abort() : route.continue(),
    );
    await page.goto(new URL('/passenger/tracking', page.url()).href);
    const screen = page.frameLocator('iframe');
    await screen.getByText('Mapa no disponible').waitFor();
    await screen.getByRole('button', { name: 'Reintentar' }).click();
    await screen.getByLabel('Maximizar mapa').click();

    const map = screen.getByLabel('Mapa de unidades');
    const vehicle = map.getByRole('button').first();
    // A vehicle without a box gives NaN, and so does its distance. NaN is never greater than a
    // limit, so `until` looks again instead of passing by mistake.
    const place = async () => (await vehicle.boundingBox()) ?? { x: NaN, y: NaN };
    const wayFrom = async ({ x, y }: { x: number; y: number }) => {
      const now = await place();
      return Math.hypot(now.x - x, now.y - y);
    };

    const start = await place();
    await until(async () => (await wayFrom(start)) > 2);

    // Dragging the map moves its vehicles, too.
    const before = await place();
    const { x, y, width, height } = (await map.boundingBox()) ?? {
      x: 0,
      y: 0,
      width: 0,
      height: 0,
    };
    await page.mouse.move(x + width * 0.9, y + height * 0.3);
    await page.mouse.down();
    // On a map 390 pixels wide, the pointer goes from 351 to 231. The vehicle drives on meanwhile,
    // so the check below asks for more than 90 pixels and not for the full 120.
    await page.mouse.move(x + width * 0.9 - 120, y + height * 0.3, { steps: 5 });
    await page.mouse.up();
    await until(async () => (await wayFrom(before)) > 90);

    // A click would wait for the vehicle to stand still. A key only needs the focus.
    await vehicle.press('Enter');
    await screen.getByLabel('Abrir recorrido').click();
    await screen.getByText('Actualización en vivo').waitFor();
    await screen.getByText('Sectores y zonas de abordaje').waitFor();

    // The planner is behind the route, although nobody has opened it yet.
    await screen.getByRole('tab', { name: 'Viajar con Kelto' }).click();
    await screen.getByRole('heading', { name: '¿A dónde vas?' }).waitFor();
  },
  { sim: true },
);

/**
 * Asks again 250 ms after each "no", and gives up once more than 20 seconds have passed.
 */
async function until(isTrue: () => Promise<boolean>): Promise<void> {
  const start = Date.now();
  while (!(await isTrue())) {
    if (Date.now() - start > 20_000) throw new Error('Nothing has moved.');
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
}
