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
    // Keys do nothing to a button that is still disabled, for example until a price has come.
    const control = app.getByRole(role, { name, disabled: false }).first();
    // While a dialog closes, it takes the focus back from whatever lies behind it.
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

/** Prepares a phone that asks for no permission on the way. */
export async function settle({ hand }: Screen) {
  await hand('motion', 'setReduced', true); // a fade would be judged half-way
  await hand('notifications', 'setPermission', 'granted');
  await hand('location', 'setPermission', 'granted', 'granted');
}
