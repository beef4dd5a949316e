import { appState } from '@/device/app-state/index.simulated';
import { backgroundPermission, location } from '@/device/location/index.simulated';
import { paced } from '@/device/location/pace';
import type { Fix } from '@/device/location/types';
import { controls, kept, onReset } from '@/device/simulated/phone';
import { receiver } from '@/device/simulated/receiver';

import type { BackgroundLocation, BackgroundUpdateOptions, LocationBatch } from './types';

interface Update {
  options: Omit<BackgroundUpdateOptions, 'notice'> & {
    notice: BackgroundUpdateOptions['notice'] | null;
  };
  last: Fix | null;
}

/**
 * When the system restarts updates after it has ended the app, their notification and pace are
 * lost.
 */
const BROUGHT_BACK: Update['options'] = { intervalMs: 0, distanceMeters: 0, notice: null };

const FIRST_FIX_MS = 300;

// Running updates go on when the app ends, but the functions of their tasks are gone.
const updates = kept<Record<string, Update>>('backgroundUpdates', {});
updates.write(
  Object.fromEntries(
    Object.entries(updates.read()).map(([taskName, { last }]) => [
      taskName,
      { options: BROUGHT_BACK, last },
    ]),
  ),
);
const bodies = new Map<string, (batch: LocationBatch) => Promise<void>>();
const feeds = new Map<string, ReturnType<typeof paced>>();

export const backgroundLocation: BackgroundLocation = {
  permission: async () => backgroundPermission.current(),
  requestPermission: () => backgroundPermission.request(),

  defineTask(taskName, body) {
    if (!bodies.has(taskName)) bodies.set(taskName, body);
  },

  async start(taskName, options) {
    if (!(await location.foregroundPermission()).granted) {
      throw new Error('Not authorized to use background location services');
    }
    if (appState.current() === 'background') {
      throw new Error(
        'The foreground service cannot be started while the app is in the background',
      );
    }
    forget(taskName);
    updates.write({ ...updates.read(), [taskName]: { options, last: null } });
    // With location off, Android accepts the start all the same, and delivers nothing.
    if (!(await location.servicesEnabled())) return;
    // A phone that stands still also reports one fix, once it has found its position.
    setTimeout(() => {
      const update = updates.read()[taskName];
      if (update && !update.last) void feed(taskName, receiver.read());
    }, FIRST_FIX_MS);
  },

  async stop(taskName) {
    const { [taskName]: stopped, ...others } = updates.read();
    if (!stopped) throw new Error(`Task '${taskName}' not found`);
    updates.write(others);
    forget(taskName);
  },

  hasStarted: async (taskName) => taskName in updates.read(),
  onWake: () => () => undefined,
};

function forget(taskName: string) {
  feeds.get(taskName)?.stop();
  feeds.delete(taskName);
}

onReset(() => Array.from(feeds.keys(), forget));

async function deliver(taskName: string, batch: LocationBatch): Promise<void> {
  const body = bodies.get(taskName);
  if (!body) throw new Error(`No task "${taskName}" is defined in this run of the app.`);
  await body(batch);
}

function feed(taskName: string, fix: Fix): unknown {
  const update = updates.read()[taskName];
  if (!update || !bodies.has(taskName)) return undefined;
  const last = {
    read: () => updates.read()[taskName]?.last ?? null,
    write(next: Fix) {
      const all = updates.read();
      const current = all[taskName];
      if (current) updates.write({ ...all, [taskName]: { ...current, last: next } });
    },
  };
  const pace =
    feeds.get(taskName) ??
    paced(update.options, last, (next) =>
      // The system only logs that a task has failed.
      deliver(taskName, { fixes: [next] }).catch((error: unknown) => console.error(error)),
    );
  feeds.set(taskName, pace);
  return pace.offer(fix);
}

receiver.follow(async (fix) => {
  const { granted } = await location.foregroundPermission();
  if (!granted || !(await location.servicesEnabled())) return;
  await Promise.all(Object.keys(updates.read()).map((taskName) => feed(taskName, fix)));
});

export const backgroundLocationControls = controls('backgroundLocation', {
  /** Hands a batch to the task, as the system would. Resolves when the task is done. */
  deliver,
  /** The running updates by the name of their task, with the notification that the phone shows. */
  running: () =>
    Object.fromEntries(
      Object.entries(updates.read()).map(([taskName, { options }]) => [taskName, options]),
    ),
});
