/*
 * Signs a passenger in, taps a vehicle on the home's map by its position on the screen, then picks
 * an approaching vehicle and drags the map to choose a destination. The app runs in an iframe, so
 * buttons are found through that frame, while taps and mouse moves go to the outer page. The
 * address of the quote at the end tells what the drag has chosen.
 */
import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

const WINDOW = { width: 390, height: 844 };

journey(
  'a passenger taps a vehicle on the home’s map, and chooses there where to get off',
  async ({ open }) => {
    const phone = await open('passenger', '/login');
    const { page } = phone;
    await phone.hand('notifications', 'setPermission', 'denied');
    await phone.hand('location', 'setPermission', 'granted', 'denied');
    await signIn(phone, 'pasajera@example.com', PASSWORD);
    await page.goto(new URL('/passenger', page.url()).href);
    const screen = page.frameLocator('iframe');
    const press = (name: string) => screen.getByRole('button', { name }).first().click();
    await press('Omitir');
    await press('Omitir recorrido');

    const map = screen.getByLabel('Mapa de tu trayecto');
    // Gives the centres of the vehicles' buttons: one of 40 by 40 at (100, 300) becomes (120,
    // 320). They are measured from the iframe's corner and the tap counts from the page's, so both
    // must coincide.
    const vehicles = () =>
      map
        .getByRole('button', { name: /^M-/ })
        .evaluateAll((elements) =>
          elements
            .map((element) => element.getBoundingClientRect())
            .map(({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 })),
        );
    /** A vehicle that isn't covered by a card or a button. */
    const touchable = () =>
      until(async () =>
        (await vehicles()).find(({ x, y }) => x > 20 && x < 370 && y > 270 && y < 480),
      );

    const { x, y } = await touchable();
    await page.touchscreen.tap(x, y);
    const closing = screen.getByLabel('Cerrar información del vehículo y detener seguimiento');
    await closing.waitFor();
    // The map only reacts to the tap once it has waited for a second one.
    await page.waitForTimeout(400);
    await closing.click();

    // An approaching vehicle can take the passenger along, unless it is about to pass.
    const coming = screen
      .getByRole('button', { name: / ([3-9]|\d\d) min de llegada estimada/ })
      .first();
    // A name with ` 2 min` doesn't match, but ` 3 min` and ` 12 min` do. `force` skips
    // Playwright's wait for a steady position.
    await coming.click({ force: true }); // it never stands still
    await press('Personalizar destino en el mapa');
    await screen.getByRole('radio', { name: /^En mi destino/ }).click();
    const {
      x: left,
      y: top,
      width,
      height,
    } = (await map.boundingBox()) ?? { ...WINDOW, x: 0, y: 0 };
    const middle = { x: left + width / 2, y: top + height / 2 };
    await page.mouse.move(middle.x, middle.y);
    await page.mouse.down();
    // Dragging the map up by 90 pixels brings a place farther south to its middle. That is why the
    // destination's latitude must be below the origin's.
    await page.mouse.move(middle.x, middle.y - 90, { steps: 5 });
    await page.mouse.up();
    await press('Cotizar este destino');
    // The first entry is the page's main frame, the second the app's iframe. A frame locator can't
    // wait for an address.
    const app = page.frames()[1]!;
    await app.waitForURL('**/passenger/quick-request*');
    const told = new URL(app.url()).searchParams;
    expect(Number(told.get('destinationMapLat'))).toBeLessThan(Number(told.get('originMapLat')));
    expect(told.get('quickArrivalMode')).toBe('DIRECT');
  },
  { sim: true },
);

/**
 * Looks before it checks the clock, so something found at the last look still counts.
 */
async function until<Found>(look: () => Promise<Found | undefined>): Promise<Found> {
  const start = Date.now();
  for (;;) {
    const found = await look();
    if (found) return found;
    if (Date.now() - start > 20_000) throw new Error('Nothing to see.');
    await new Promise((resolve) => setTimeout(resolve, 250));
  }
}
