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

/** A value whose key the phone has lost. */
export const UNREADABLE = 'unreadable';

/** What outlives one run of the app. Hand the same one to the next start. */
export const newMemory = () => ({
  secure: new Map<string, string>(),
  plain: new Map<string, string>(),
  /** Running background tasks with their options. */
  tasks: new Map<string, object>(),
  /** What the list of notifications shows, as JSON. */
  notices: new Map<string, string>(),
  /** Whether the app may show notices. "never": refused for good. */
  mayNotify: 'unasked' as 'unasked' | 'yes' | 'no' | 'never',
  /** What the user will say when asked. */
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
  /** Errors that nothing caught: each would have ended the app. */
  crashes: unknown[];
  /** What the real native side would have refused. */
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

/** The files in `inside/`, as far as roads use them. */
interface Inside {
  reactNative: {
    /** By module and method; change them to play another phone. */
    answers: Answers;
    pressBack(): void;
    /** The system's own dialog, and a touch on one of its buttons. */
    alert(): { title?: string; message?: string } | null;
    answerAlert(button: string): void;
    /** The app is paused, and in front again. */
    leave(): void;
    comeBack(): void;
  };
  expo: {
    answers: Answers;
    emit(module: string, event: string, body: unknown): void;
    /** The phone is somewhere else now, and whoever follows its position hears of it. */
    moveTo(place: Partial<Fix>): void;
    runTask(name: string, data: { locations: { coords: Fix; timestamp: number }[] }): void;
  };
  navigator: {
    /** From now on the navigator knows where the phone is, and finds these ways. */
    find(wayTo: (destination: Point) => Point[]): void;
    /** The next turn, as the SDK tells it while it leads. */
    instruct(instruction: string, meters: number): void;
  };
  notifications: {
    arrive(push: { title: string; body?: string; data?: object }): string;
    tap(id: string): void;
  };
  views: {
    open(): void;
    texts(): string[];
    tree(): string;
    /** The native views, as the script has described them. */
    views(): { view: string; props: Record<string, unknown> }[];
    press(label: string): void;
    activate(label: string): void;
    write(label: string, text: string): void;
  };
}

export interface StartOptions {
  /** The link that opened the app. */
  launchUrl?: string;
  /** What this phone answers otherwise, by Expo's module and its method or constant. */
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
 * One run of the app's Android script, in an engine of its own. The native side is faked in `inside/`;
 * that engine runs those files too, so that all they answer is made of its own arrays, promises and
 * errors.
 *
 * It can't tell everything: the engine isn't the phone's (which is slower and lacks newer built-ins),
 * every view is as large as the window, animations end at once, and of what native code gets only the
 * plain types are checked.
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
    /** Runs another script in the same engine, after the app's. Yields its globals. */
    add(file: string): Record<string, unknown> {
      vm.runInContext(readFileSync(file, 'utf8'), context, { filename: file });
      return global;
    },
    /** The system ends the app. */
    stop() {
      isStopped = true;
      network.setConnected(false);
      timers.forEach(time.cancel);
    },
  };
}
