import { controls, kept, onReset } from './phone';

export interface StoreControls {
  /** Makes every call to the store fail with this message, until it is null. */
  failWith(message: string | null): void;
  /** Makes a value unreadable, as if the phone had lost its key. */
  spoil(key: string): void;
  /** What the store holds right now. */
  contents(): Record<string, string>;
}

/** A key-value store of the simulated phone that refuses what the real one refuses. */
export function simulatedStore(capability: string, check?: (key: string, value?: string) => void) {
  const memory = kept<Record<string, string>>(capability, {});
  const spoilt = kept<string[]>(`${capability}.spoilt`, []);
  const replace = (key: string) => spoilt.write(spoilt.read().filter((other) => other !== key));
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
        if (spoilt.read().includes(key))
          throw new Error(`Could not decrypt the value for "${key}".`);
        return memory.read()[key] ?? null;
      },
      async setItem(key: string, value: string): Promise<void> {
        await open(key, value);
        replace(key);
        memory.write({ ...memory.read(), [key]: value });
      },
      async deleteItem(key: string): Promise<void> {
        await open(key);
        replace(key);
        const { [key]: _deleted, ...rest } = memory.read();
        memory.write(rest);
      },
    },
    controls: controls<StoreControls>(capability, {
      failWith(message) {
        failure = message;
      },
      spoil: (key) => spoilt.write([...spoilt.read(), key]),
      contents: () => memory.read(),
    }),
  };
}
