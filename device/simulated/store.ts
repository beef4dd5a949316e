import { controls, kept, onReset } from './phone';

export interface StoreControls {
  /** Every call to the store fails with this message until it is given null. */
  failWith(message: string | null): void;
  /** What the store holds right now. */
  contents(): Record<string, string>;
}

/** A key-value store of the simulated phone that refuses what the real one refuses. */
export function simulatedStore(capability: string, check?: (key: string, value?: string) => void) {
  const memory = kept<Record<string, string>>(capability, {});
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
        return memory.read()[key] ?? null;
      },
      async setItem(key: string, value: string): Promise<void> {
        await open(key, value);
        memory.write({ ...memory.read(), [key]: value });
      },
      async deleteItem(key: string): Promise<void> {
        await open(key);
        const { [key]: _deleted, ...rest } = memory.read();
        memory.write(rest);
      },
    },
    controls: controls<StoreControls>(capability, {
      failWith(message) {
        failure = message;
      },
      contents: () => memory.read(),
    }),
  };
}
