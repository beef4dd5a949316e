import { barriersOn } from './barriers';
import type { Screen } from './browser';

/** Goes through a phone's screens and sheets with the keyboard only, and notes all barriers. */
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
    // Keys do nothing to a disabled button, for example until a price has arrived.
    const control = app.getByRole(role, { name, disabled: false }).first();
    // A dialog that is closing takes the focus back from everything behind it.
    for (let looks = 0; looks < 100 && !(await control.evaluate(takesFocus)); looks += 1) {
      await page.waitForTimeout(50);
    }
    await control.press('Enter');
  };
  return {
    barriers,
    judge,
    press,
    /** Opens, checks and closes a sheet. It must take the focus, and give it back after Escape. */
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

/** Prepares a phone so that it asks for no permissions on the way. */
export async function settle({ hand }: Screen) {
  await hand('motion', 'setReduced', true); // otherwise a fade would be checked halfway
  await hand('notifications', 'setPermission', 'granted');
  await hand('location', 'setPermission', 'granted', 'granted');
}
