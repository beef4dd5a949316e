/**
 * `npx tsx scripts/measure/fullTown.ts 4000`: measures what this many open homes cost the service,
 * next to 200 vehicles, on the evening of a long day. On a busy machine, trust the processor time,
 * not the waits.
 */
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';

import { ask, newConnection, urlOf } from './homes';
import type { Home } from './homes';
import { CALLS, openHomes, percent, start, usageOf, waitAt } from './manyHomes';

const USUAL_HOMES = 4000;
const ALONE = 100;

async function main() {
  const count = Number(process.argv[2] ?? USUAL_HOMES);
  const service = start('fullTownService.ts', String(count));
  const [{ apiUrl, homes }] = (await once(service, 'message')) as [
    { apiUrl: string; homes: Home[] },
  ];
  const usage = () => usageOf(service);

  const idle = await usage();
  await sleep(5000);
  const town = ((await usage()).cpuMs - idle.cpuMs) / 5000;
  console.info(`The town alone takes ${percent(town)} of a processor.`);

  const alone = new Map<string, number>();
  const connection = newConnection();
  for (const [call] of CALLS) {
    const [before, begin] = [await usage(), performance.now()];
    for (const home of homes.slice(0, ALONE)) {
      await ask(connection, urlOf(apiUrl, call, home), home.token);
    }
    const spent = (await usage()).cpuMs - before.cpuMs - town * (performance.now() - begin);
    alone.set(call, spent / ALONE);
  }

  const { times, failed, share, lines, memory } = await openHomes(service, apiUrl, homes);
  console.info(`${''.padEnd(62)} calls  p50 ms  p99 ms  processor ms`);
  const row = (title: string, list: number[], cpu?: number) => {
    const figures = [
      String(list.length).padStart(6),
      ...[0.5, 0.99].map((part) => waitAt(part, list).padStart(7)),
    ];
    console.info(title.padEnd(61), ...figures, (cpu?.toFixed(2) ?? '').padStart(13));
  };
  for (const [call, list] of times) row(call, list, alone.get(call));
  row('all', [...times.values()].flat());
  console.info(
    `${homes.length} homes with ${lines} lines; ${failed} calls failed; ` +
      `${percent(share)} of a processor, ${Math.round(memory / 1e6)} MB`,
  );
}

main().then(
  () => process.exit(),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
