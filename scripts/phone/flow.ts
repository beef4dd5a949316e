import { Clock } from '@/backend/clock';
import type { Service, ServiceOptions } from '@/backend/service';
import { startService } from '@/backend/service';
import { memoryStore } from '@/backend/testing/memoryStore';
import { type Person, signIn } from '@/backend/testing/people';
import { REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';

import { type Natives, readNatives } from './natives/read';
import { createNetwork } from './network';
import { type Memory, newMemory, type Phone, startPhone, type StartOptions } from './phone';
import { createTime, type Time } from './time';

export const PASSWORD = 'kelto-demo';

const PATIENCE_MS = 10_000;
const STEP_MS = 10_000;
/** A little longer than a touch, so that the next one starts after its end. */
const TOUCH_MS = 80;

interface Run extends Phone {
  /** Waits until a text, or what a screen reader would say, is on the screen. */
  sees(text: string): Promise<void>;
  /** Touches these one after the other, each as soon as it is on the screen and takes touches. */
  tap(...labels: string[]): Promise<void>;
}

export interface Stage {
  service: Service;
  /** The phone's clock. */
  time: Time;
  /** Lets so much time pass for the phone and the service. Everything that is due happens. */
  pass(ms: number): Promise<void>;
  /** Restarts the service, which comes back with what it has saved. */
  restart(): Promise<void>;
  /** What the phone keeps from one run of the app to the next. */
  memory: Memory;
  /** Signs in to an account, as if it had been done on this phone before. */
  signIn(account: string): Promise<Person>;
  /** Starts the app, and ends a run that is still going. It has no screen until `views.open()`. */
  start(options?: StartOptions): Run;
}

let natives: Natives;
beforeAll(() => {
  natives = readNatives();
});

/**
 * Tests one path through the app as phones get it, in a new town. It also fails for problems that
 * nobody would see on a phone: uncaught errors, warnings, and native calls that Android would
 * refuse.
 */
export function flow(
  name: string,
  go: (stage: Stage) => Promise<void>,
  options: ServiceOptions = {},
): void {
  test(name, async () => {
    const { store } = memoryStore();
    const town = { clock: new Clock(), store, port: 0, seedPassword: PASSWORD, ...options };
    const service = await startService(town);
    const memory = newMemory();
    const time = createTime();
    const runs: Run[] = [];
    const stage: Stage = {
      service,
      memory,
      time,
      async pass(ms) {
        for (let left = ms; left > 0; left -= STEP_MS) {
          const step = Math.min(left, STEP_MS);
          time.advance(step);
          await service.clock.advance(step);
          await new Promise((resolve) => void setTimeout(resolve, 4));
          await until('the end of all requests', () => runs.at(-1)?.network.isQuiet() !== false);
        }
      },
      async restart() {
        await service.stop();
        const port = Number(new URL(service.url).port);
        Object.assign(service, await startService({ ...town, port }));
      },
      async signIn(account) {
        const person = await signIn(service, account);
        memory.secure.set(TOKEN_KEY, person.token);
        memory.secure.set(REFRESH_TOKEN_KEY, person.refreshToken);
        return person;
      },
      start(options) {
        runs.at(-1)?.stop();
        const network = createNetwork(service.url, pushRelay);
        const phone = startPhone({ ...options, natives, network, memory, time });
        const sees = (text: string) =>
          until(`"${text}" on the screen`, () => phone.views.texts().includes(text));
        const tap = async (...labels: string[]) => {
          for (const label of labels) {
            await sees(label);
            await until(`"${label}" to take touches`, () => !phone.views.isOff(label));
            phone.views.press(label);
            await new Promise((resolve) => void setTimeout(resolve, TOUCH_MS));
          }
        };
        const run = { ...phone, sees, tap };
        runs.push(run);
        return run;
      },
    };
    try {
      await go(stage);
    } catch (error) {
      const screen = ['The screen:', ...(runs.at(-1)?.views.texts() ?? [])];
      // The phone's errors come from another engine, so `instanceof` doesn't recognise them.
      const text = (error as Error).message;
      const report = [text, '', ...runs.flatMap(faults), '', ...screen].join('\n');
      throw new Error(report, { cause: error });
    } finally {
      runs.at(-1)?.stop();
      await service.stop();
    }
    expect(runs.flatMap(faults)).toEqual([]);
  });
}

const WARNING = 2;

const faults = ({ diary }: Phone) => [
  ...diary.crashes.map((error) => (error as Error).stack ?? `${error}`),
  ...diary.complaints,
  ...diary.logs.filter(({ level }) => level >= WARNING).map(({ text }) => text),
];

const pushRelay = (url: string) =>
  url.includes('getExpoPushToken')
    ? { data: { expoPushToken: 'RelayPushToken[this-phone]' } }
    : null;

export async function until(what: string, isSo: () => boolean): Promise<void> {
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end;) {
    if (isSo()) return;
    await new Promise((resolve) => void setTimeout(resolve, 20));
  }
  throw new Error(`This never came: ${what}.`);
}
