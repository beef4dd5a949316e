/**
 * `npx tsx scripts/measure/fullTown.ts 4000`: what so many open homes cost the service, beside 200
 * vehicles at the evening of a long day. On a busy machine trust the processor's time, not the waits.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

import { ask, newLine, urlOf } from './homes';
import type { Home, Waits, Watch } from './homes';

const USUAL_HOMES = 4000;
const WARM_MS = 15_000;
const MEASURED_MS = 30_000;
const ALONE = 100;
/** One process can't ask for everybody and keep the time. */
const HOMES_TOGETHER = 1000;

/** What the passenger's home asks while it lies open, and how often, in seconds. */
const CALLS: [path: string, every: number][] = [
  ['/client/kelto/flows?HERE', 5],
  ['/client/ride-requests/active', 5],
  // The tracking of the pickup asks for itself.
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
  /** Connections that stand open. */
  lines: number;
}

const start = (file: string, ...args: string[]) => {
  const child = fork(path.join(import.meta.dirname, file), args);
  child.on('exit', (code) => {
    if (code) process.exit(code);
  });
  return child;
};

async function main() {
  const count = Number(process.argv[2] ?? USUAL_HOMES);
  const service = start('fullTownService.ts', String(count));
  const [{ apiUrl, homes }] = (await once(service, 'message')) as [
    { apiUrl: string; homes: Home[] },
  ];
  const usage = async (): Promise<Usage> => {
    service.send('usage');
    const [answer] = await once(service, 'message');
    return answer;
  };

  const idle = await usage();
  await sleep(5000);
  const town = ((await usage()).cpuMs - idle.cpuMs) / 5000;
  console.info(`The town alone takes ${percent(town)} of a processor.`);

  const alone = new Map<string, number>();
  const line = newLine();
  for (const [call] of CALLS) {
    const [before, begin] = [await usage(), performance.now()];
    for (const home of homes.slice(0, ALONE)) {
      await ask(line, urlOf(apiUrl, call, home), home.token);
    }
    const spent = (await usage()).cpuMs - before.cpuMs - town * (performance.now() - begin);
    alone.set(call, spent / ALONE);
  }

  const watches: Promise<Waits>[] = [];
  for (let first = 0; first < homes.length; first += HOMES_TOGETHER) {
    const some = homes.slice(first, first + HOMES_TOGETHER);
    const watch: Watch = {
      apiUrl,
      homes: some,
      calls: CALLS,
      warmMs: WARM_MS,
      measuredMs: MEASURED_MS,
    };
    const phones = start('homes.ts');
    phones.send(watch);
    watches.push(once(phones, 'message').then(([waits]) => waits));
  }
  await sleep(WARM_MS);
  const [before, begin] = [await usage(), performance.now()];
  await sleep(MEASURED_MS - 1000);
  const after = await usage();
  const share = (after.cpuMs - before.cpuMs) / (performance.now() - begin);
  const waits = await Promise.all(watches);

  console.info(`${''.padEnd(62)} calls  p50 ms  p99 ms  processor ms`);
  const row = (title: string, list: number[], cpu?: number) => {
    const sorted = list.toSorted((a, b) => a - b);
    const at = (part: number) => (sorted[Math.floor(sorted.length * part)] ?? 0).toFixed(0);
    const figures = [String(list.length).padStart(6), at(0.5).padStart(7), at(0.99).padStart(7)];
    console.info(title.padEnd(61), ...figures, (cpu?.toFixed(2) ?? '').padStart(13));
  };
  const times = new Map<string, number[]>();
  for (const [call, list] of waits.flatMap((each) => each.times)) {
    times.set(call, [...(times.get(call) ?? []), ...list]);
  }
  for (const [call, list] of times) row(call, list, alone.get(call));
  row('all', [...times.values()].flat());
  const failed = waits.reduce((sum, each) => sum + each.failed, 0);
  const memory = Math.round(after.memory / 1e6);
  console.info(
    `${homes.length} homes with ${after.lines} lines; ${failed} calls failed; ` +
      `${percent(share)} of a processor, ${memory} MB`,
  );
}

const percent = (share: number) => `${Math.round(share * 100)} %`;

main().then(
  () => process.exit(),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
