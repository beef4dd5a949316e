/**
 * The simulated phone: what the operating system would remember, and what a user could do with the
 * phone.
 *
 * The simulated version of a capability (`index.simulated.ts`) has two sides. The app sees the
 * capability's contract. Tests, and the control panel beside the phone on the desk, see its
 * `controls`. What outlives a restart of the app (stores, permissions, running location updates) is
 * `kept` here, outside the module, so that a new script context finds it again, as on a real phone.
 */

interface Phone {
  kept: Map<string, string>;
  controls: Record<string, object>;
}

declare global {
  var keltoPhone: Record<string, object> | undefined;
  var keltoPhoneMemory: Map<string, string> | undefined;
}

// In a browser window the phone's memory is the page's own storage, so that a reload restarts the
// app but not the phone. Tests have one memory for each test file.
const storage = typeof localStorage === 'undefined' ? undefined : localStorage;
const PREFIX = 'phone:';

const phone: Phone = {
  kept: (globalThis.keltoPhoneMemory ??= new Map()),
  controls: (globalThis.keltoPhone ??= {}),
};

export interface Kept<T> {
  read(): T;
  write(value: T): void;
  /** Goes back to the initial value. */
  forget(): void;
}

/** State that belongs to the phone and not to one run of the app. Values are plain JSON. */
export function kept<T>(name: string, initial: T): Kept<T> {
  return {
    read() {
      const text = storage ? storage.getItem(PREFIX + name) : phone.kept.get(name);
      return text == null ? structuredClone(initial) : (JSON.parse(text) as T);
    },
    write(value) {
      const text = JSON.stringify(value);
      if (storage) storage.setItem(PREFIX + name, text);
      else phone.kept.set(name, text);
    },
    forget() {
      if (storage) storage.removeItem(PREFIX + name);
      else phone.kept.delete(name);
    },
  };
}

/** The names of everything that the phone keeps. */
export const keptNames = (): string[] =>
  storage
    ? Object.keys(storage)
        .filter((key) => key.startsWith(PREFIX))
        .map((key) => key.slice(PREFIX.length))
    : [...phone.kept.keys()];

/**
 * Publishes what a user can do with this capability, for tests and the control panel beside the
 * phone.
 */
export function controls<T extends object>(capability: string, actions: T): T {
  phone.controls[capability] = actions;
  return actions;
}

const resets: (() => void)[] = [];

/**
 * Registers a function that clears what a capability keeps during one run of the app, such as
 * prepared answers.
 */
export function onReset(reset: () => void): void {
  resets.push(reset);
}

/**
 * Turns the phone into a new one: nothing stored, permitted or running, and no answers prepared.
 * What the app itself has set up (listeners, defined tasks) stays, since its modules stay loaded.
 */
export function resetPhone(): void {
  for (const reset of resets) reset();
  for (const name of keptNames()) kept(name, null).forget();
}
