import { fork } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

import type { Home, Waits, Watch } from './homes';

const WARM_MS = 15_000;
const MEASURED_MS = 30_000;
/** The most homes for one process. With more, it couldn't send their calls on time. */
const HOMES_TOGETHER = 1000;

/** The calls of the passenger's home while it is open, and how often it sends them, in seconds. */
export const CALLS: [path: string, every: number][] = [
  ['/client/kelto/flows?HERE', 5],
  ['/client/ride-requests/active', 5],
  // The tracking of the pickup loads the same ride again.
  ['/client/ride-requests/active', 10],
  ['/client/kelto/demo-session?publicDemo=1', 5],
  ['/client/fare-charges/pending', 5],
  ['/client/kelto/next-interest', 10],
  ['/client/kelto/approach?HERE&directions=1&directionalAccess=1', 12],
  ['/client/home?HERE', 30],
  ['/client/favorite-drivers', 30],
  ['/client/notifications', 30],
];

interface Usage {
  cpuMs: number;
  memory: number;
  /** The number of open connections. */
  lines: number;
}

/** Runs a file of this folder in its own process. */
export function start(file: string, ...args: string[]): ChildProcess {
  const child = fork(path.join(import.meta.dirname, file), args);
  child.on('exit', (code) => {
    if (code) process.exit(code);
  });
  return child;
}

export async function usageOf(service: ChildProcess): Promise<Usage> {
  service.send('usage');
  const [answer] = await once(service, 'message');
  return answer;
}

/** Leaves all these homes open for a while. */
export async function openHomes(service: ChildProcess, apiUrl: string, homes: Home[]) {
  const watches: Promise<Waits>[] = [];
  for (let first = 0; first < homes.length; first += HOMES_TOGETHER) {
    const watch: Watch = {
      apiUrl,
      homes: homes.slice(first, first + HOMES_TOGETHER),
      calls: CALLS,
      warmMs: WARM_MS,
      measuredMs: MEASURED_MS,
    };
    const phones = start('homes.ts');
    phones.send(watch);
    watches.push(once(phones, 'message').then(([waits]) => waits));
  }
  await sleep(WARM_MS);
  const [before, begin] = [await usageOf(service), performance.now()];
  await sleep(MEASURED_MS - 1000);
  const after = await usageOf(service);
  const share = (after.cpuMs - before.cpuMs) / (performance.now() - begin);
  const waits = await Promise.all(watches);
  const times = new Map<string, number[]>();
  for (const [call, list] of waits.flatMap((each) => each.times)) {
    times.set(call, [...(times.get(call) ?? []), ...list]);
  }
  const failed = waits.reduce((sum, each) => sum + each.failed, 0);
  return { times, failed, share, ...after };
}

/** The wait that this part of all waits doesn't exceed. */
export function waitAt(part: number, times: readonly number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  return (sorted[Math.floor(sorted.length * part)] ?? 0).toFixed(0);
}

export const percent = (share: number) => `${Math.round(share * 100)} %`;
