import { barriersOn } from './barriers';
import type { Screen } from './browser';

/** Goes through a phone's screens and sheets with the keys alone, and notes what bars the way. */
export function walkWithKeys({ app, page }: Screen) {
  const barriers: string[] = [];
  const judge = async () => {
    await app.getByLabel('Cargando').first().waitFor({ state: 'hidden' });
    barriers.push(...(await barriersOn(app)));
  };
  const press = async (
    name: string | RegExp,
    role: 'button' | 'checkbox' | 'radio' | 'tab' = 'button',
  ) => {
    // A key does nothing to a button that still rests, for a price that is on its way.
    const control = app.getByRole(role, { name, disabled: false }).first();
    // Behind a dialog that has still to leave nothing can be reached: it takes the focus back.
    for (let looks = 0; looks < 100 && !(await control.evaluate(takesFocus)); looks += 1) {
      await page.waitForTimeout(50);
    }
    await control.press('Enter');
  };
  return {
    barriers,
    judge,
    press,
    /** A sheet takes the focus, and gives it back when Escape closes it. */
    async visit(name: string | RegExp, role: 'button' | 'checkbox' = 'button') {
      await press(name, role);
      const sheet = app.getByRole('dialog');
      await sheet.locator(':focus').waitFor();
      await judge();
      await page.keyboard.press('Escape');
      await sheet.waitFor({ state: 'detached' });
      await app.getByRole(role, { name }).and(app.locator(':focus')).waitFor();
    },
  };
}

function takesFocus(element: HTMLElement | SVGElement): boolean {
  element.focus();
  return element.ownerDocument.activeElement === element;
}

/** A phone that asks for nothing on the way. */
export async function settle({ hand }: Screen) {
  await hand('motion', 'setReduced', true); // a fade would be judged half-way
  await hand('notifications', 'setPermission', 'granted');
  await hand('location', 'setPermission', 'granted', 'granted');
}
