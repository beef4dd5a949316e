/**
 * The simulated phone: what the operating system would remember and what a hand could do to it.
 *
 * A face of a capability (`index.simulated.ts`) has two sides. The app sees the capability's
 * contract; tests and the control beside the phone on the desk see its `controls`. What outlives a
 * restart of the app (stores, permissions, running location updates) is `kept` here, outside the
 * module: a fresh script context finds it again, as on a real phone.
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
  };
}

/** Publishes what a hand can do to this capability, for the control beside the phone. */
export function controls<T extends object>(capability: string, actions: T): T {
  phone.controls[capability] = actions;
  return actions;
}

const resets: (() => void)[] = [];

/** For what a face keeps in this run of the app only: prepared answers, records of what happened. */
export function onReset(reset: () => void): void {
  resets.push(reset);
}

/**
 * A phone fresh from the box: nothing stored, nothing permitted, nothing running, no answer prepared.
 * What the app itself has set up (listeners, defined tasks) stays, as its modules stay loaded.
 */
export function resetPhone(): void {
  for (const reset of resets) reset();
  phone.kept.clear();
  if (storage) {
    for (const key of Object.keys(storage)) if (key.startsWith(PREFIX)) storage.removeItem(key);
  }
}
