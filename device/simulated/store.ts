import { controls, kept, keptNames, onReset } from './phone';

export interface StoreControls {
  /** Makes every call to the store fail with this message, until it is null. */
  failWith(message: string | null): void;
  /** Makes a value unreadable, as if the phone had lost its key. */
  spoil(key: string): void;
  /** What the store holds right now. */
  contents(): Record<string, string>;
}

/**
 * A key-value store of the simulated phone that refuses what the real one refuses. Each value is
 * kept by itself, because a long one has thousands of parts.
 */
export function simulatedStore(capability: string, check?: (key: string, value?: string) => void) {
  const prefix = `${capability}/`;
  const item = (key: string) => kept<string | null>(prefix + key, null);
  const spoilt = (key: string) => kept(`${capability}.spoilt/${key}`, false);
  // Scripts that prepare a phone write all values together, as earlier versions did.
  const together = kept<Record<string, string>>(capability, {});
  const values = Object.entries(together.read());
  together.forget();
  for (const [key, value] of values) item(key).write(value);
  let failure: string | null = null;
  onReset(() => {
    failure = null;
  });

  async function open(key: string, value?: string) {
    if (failure) throw new Error(failure);
    check?.(key, value);
  }

  return {
    store: {
      async getItem(key: string): Promise<string | null> {
        await open(key);
        if (spoilt(key).read()) throw new Error(`Could not decrypt the value for "${key}".`);
        return item(key).read();
      },
      async setItem(key: string, value: string): Promise<void> {
        await open(key, value);
        spoilt(key).forget();
        item(key).write(value);
      },
      async deleteItem(key: string): Promise<void> {
        await open(key);
        spoilt(key).forget();
        item(key).forget();
      },
    },
    controls: controls<StoreControls>(capability, {
      failWith(message) {
        failure = message;
      },
      spoil: (key) => spoilt(key).write(true),
      contents() {
        const names = keptNames().filter((name) => name.startsWith(prefix));
        const keys = names.map((name) => name.slice(prefix.length));
        return Object.fromEntries(keys.map((key) => [key, item(key).read() ?? '']));
      },
    }),
  };
}
