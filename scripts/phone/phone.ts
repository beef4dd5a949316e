import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import vm from 'node:vm';

import type { Point } from '@/domain/geometry';

import type { Natives } from './natives/read';
import type { Network } from './network';
import type { Time } from './time';

export const SCRIPT = 'dist/phone/index.js';
const INSIDE = 'scripts/phone/inside';

/** Stands for a value that can't be decrypted, because the phone has lost the key. */
export const UNREADABLE = 'unreadable';

/** What survives one run of the app. Pass the same object to the next start. */
export const newMemory = () => ({
  secure: new Map<string, string>(),
  plain: new Map<string, string>(),
  /** The running background tasks, with their options. */
  tasks: new Map<string, object>(),
  /** The notifications that the phone shows, as JSON. */
  notices: new Map<string, string>(),
  /** Whether the app may show notifications. "never" means refused for good. */
  mayNotify: 'unasked' as 'unasked' | 'yes' | 'no' | 'never',
  /** What the user will answer when asked. */
  willAllow: 'yes' as 'yes' | 'no' | 'never',
  badge: 0,
  /** Where the phone is. */
  place: { latitude: 9.745, longitude: -63.18, heading: 90, speed: 8, accuracy: 5 },
  /** The tap that opened the app, as JSON. */
  openedBy: null as string | null,
});
export type Memory = ReturnType<typeof newMemory>;

export interface NativeCall {
  module: string;
  method: string;
  inputs: unknown[];
}

/** What happened in one run of the app. */
export interface Diary {
  calls: NativeCall[];
  logs: { text: string; level: number }[];
  /** Uncaught errors. Each of them would have ended the app. */
  crashes: unknown[];
  /** Calls that the real native side would have refused. */
  complaints: string[];
}

interface Fix {
  latitude: number;
  longitude: number;
  heading: number;
  speed: number;
  accuracy: number;
}

type Answers = Record<string, Record<string, unknown>>;

/** The parts of `inside/` that the tests use. */
interface Inside {
  reactNative: {
    /** By module and method. Change them to simulate another phone. */
    answers: Answers;
    pressBack(): void;
    /** The system's own dialog. `answerAlert` touches one of its buttons. */
    alert(): { title?: string; message?: string } | null;
    answerAlert(button: string): void;
    /** `leave` moves the app to the background, `comeBack` to the front again. */
    leave(): void;
    comeBack(): void;
  };
  expo: {
    answers: Answers;
    emit(module: string, event: string, body: unknown): void;
    /** Moves the phone, and tells everything that follows its position. */
    moveTo(place: Partial<Fix>): void;
    /** Reports the place of a phone that stands still, as the system does from time to time. */
    stay(): void;
    runTask(name: string, data: { locations: { coords: Fix; timestamp: number }[] }): void;
  };
  navigator: {
    /** From now on, the navigator knows where the phone is, and finds these routes. */
    find(wayTo: (destination: Point) => Point[]): void;
    /** Announces the next turn, like the SDK during the guidance. */
    instruct(instruction: string, meters: number): void;
  };
  notifications: {
    arrive(push: {
      title: string;
      body?: string;
      data?: object;
      tag?: string;
      isByApp?: boolean;
    }): string;
    tap(id: string): void;
  };
  views: {
    open(): void;
    texts(): string[];
    tree(): string;
    /** The native views, as the script has described them. */
    views(): { view: string; props: Record<string, unknown> }[];
    isOff(label: string): boolean;
    press(label: string): void;
    activate(label: string): void;
    write(label: string, text: string): void;
  };
}

export interface StartOptions {
  /** The link that opened the app. */
  launchUrl?: string;
  /** The answers that are different on this phone, by Expo module and its method or constant. */
  expoAnswers?: Answers;
}

interface Start extends StartOptions {
  natives: Natives;
  network: Network;
  memory: Memory;
  time: Time;
}

export type Phone = ReturnType<typeof startPhone>;

let script: vm.Script | undefined;

/**
 * Runs the app's Android script in a script engine of its own. The native side is faked in
 * `inside/`. These files run in the same engine, so that all their answers are made of its own
 * arrays, promises and errors.
 *
 * This can't find everything. The engine isn't the phone's, which is slower and lacks newer
 * built-ins. Every view is as large as the window, animations end at once, and only the plain types
 * of the values for native code are checked.
 */
export function startPhone({ natives, network, memory, time, launchUrl, expoAnswers }: Start) {
  const diary: Diary = { calls: [], logs: [], crashes: [], complaints: [] };
  const timers: number[] = [];
  let isStopped = false;

  /** Everything that the script does starts here. */
  function run(work: () => void) {
    if (isStopped) return;
    try {
      work();
    } catch (error) {
      diary.crashes.push(error);
    }
  }

  const outer = {
    natives,
    network,
    memory,
    UNREADABLE,
    diary,
    launchUrl: launchUrl ?? null,
    expoAnswers: expoAnswers ?? {},
    run,
    uuid: () => randomUUID(),
    now: time.running,
    dateNow: time.now,
    trueNow: time.trueNow,
    textOf: (bytes: Uint8Array) => Buffer.from(bytes).toString(),
    base64Of: (bytes: Uint8Array) => Buffer.from(bytes).toString('base64'),
    bytesOf: (text: string, encoding: 'utf8' | 'base64' = 'utf8') => Buffer.from(text, encoding),
    later(work: () => void, ms = 0, repeats = false) {
      const id = time.later(() => run(work), ms, repeats);
      timers.push(id);
      return id;
    },
    cancel: time.cancel,
  };

  const context = vm.createContext();
  const global = vm.runInContext('globalThis', context);
  const loaded = new Map<string, object>();
  function load(name: string): object {
    const known = loaded.get(name);
    if (known) return known;
    const filename = path.resolve(INSIDE, `${name}.cjs`);
    const file = vm.compileFunction(
      readFileSync(filename, 'utf8'),
      ['exports', 'require', 'outer', 'global'],
      { parsingContext: context, filename },
    );
    const exports = {};
    loaded.set(name, exports);
    file(exports, (other: string) => load(path.basename(other, '.cjs')), outer, global);
    return exports;
  }
  const inside = Object.fromEntries(
    ['reactNative', 'expo', 'navigator', 'notifications', 'views'].map((name) => [
      name,
      load(name),
    ]),
  ) as unknown as Inside;

  script ??= new vm.Script(readFileSync(SCRIPT, 'utf8'), { filename: SCRIPT });
  run(() => script?.runInContext(context));

  return {
    diary,
    memory,
    network,
    ...inside,
    /** Runs another script in the same engine, after the app's. Returns its globals. */
    add(file: string): Record<string, unknown> {
      vm.runInContext(readFileSync(file, 'utf8'), context, { filename: file });
      return global;
    },
    /** Ends the app, as the system does. */
    stop() {
      isStopped = true;
      network.setConnected(false);
      timers.forEach(time.cancel);
    },
  };
}
