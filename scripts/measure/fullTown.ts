/**
 * `npx tsx scripts/measure/fullTown.ts`: what 1,000 open homes cost the service, beside 200 vehicles at
 * the evening of a long day. On a busy machine trust the processor's time, not the waits.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { Agent, request } from 'node:http';
import path from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';

import { DIRECTIONS } from '@/backend/town/trayectos';

const MEASURED_MS = 30_000;
const ALONE = 100;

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

interface Home {
  token: string;
  here: string;
}
interface Usage {
  cpuMs: number;
  memory: number;
}

const agent = new Agent({ keepAlive: true });

/** Answers the time it took, in milliseconds. */
function ask(url: string, token = '', body?: object): Promise<{ ms: number; text: string }> {
  const start = performance.now();
  return new Promise((resolve, reject) => {
    const headers = {
      ...(token ? { authorization: `Bearer ${token}`, 'accept-encoding': 'gzip' } : {}),
      ...(body && { 'content-type': 'application/json' }),
    };
    const call = request(url, { agent, method: body ? 'POST' : 'GET', headers }, (answer) => {
      const parts: Buffer[] = [];
      answer.on('data', (part: Buffer) => parts.push(part));
      answer.on('error', reject);
      answer.on('end', () => {
        const text = Buffer.concat(parts).toString();
        if (answer.statusCode !== 200) reject(new Error(`${url}: ${answer.statusCode} ${text}`));
        else resolve({ ms: performance.now() - start, text });
      });
    });
    call.on('error', reject);
    call.end(body && JSON.stringify(body));
  });
}

async function main() {
  const service = fork(path.join(import.meta.dirname, 'fullTownService.ts'));
  service.on('exit', (code) => {
    if (code) process.exit(code);
  });
  try {
    const [{ apiUrl, password, emails }] = await once(service, 'message');
    const usage = async (): Promise<Usage> => {
      service.send('usage');
      const [answer] = await once(service, 'message');
      return answer;
    };
    const homes = await signIn(apiUrl, emails, password);
    const urlOf = (call: string, { here }: Home) => apiUrl + call.replace('HERE', here);

    const idle = await usage();
    await sleep(5000);
    const town = ((await usage()).cpuMs - idle.cpuMs) / 5000;
    console.info(`The town alone takes ${percent(town)} of a processor.`);

    const alone = new Map<string, number>();
    for (const [call] of CALLS) {
      const [before, start] = [await usage(), performance.now()];
      for (const home of homes.slice(0, ALONE)) await ask(urlOf(call, home), home.token);
      const spent = (await usage()).cpuMs - before.cpuMs - town * (performance.now() - start);
      alone.set(call, spent / ALONE);
    }

    const times = new Map<string, number[]>(CALLS.map(([call]) => [call, []]));
    let failed = 0;
    const before = await usage();
    const start = performance.now();
    const end = start + MEASURED_MS;
    const poll = async (home: Home, call: string, every: number) => {
      await sleep(Math.random() * every * 1000);
      while (performance.now() < end) {
        const answer = await ask(urlOf(call, home), home.token).catch(() => undefined);
        if (answer) times.get(call)?.push(answer.ms);
        else failed += 1;
        await sleep(every * 1000);
      }
    };
    const all = homes.flatMap((home) => CALLS.map(([call, every]) => poll(home, call, every)));
    await sleep(MEASURED_MS);
    const after = await usage();
    const share = (after.cpuMs - before.cpuMs) / (performance.now() - start);
    void Promise.all(all);

    console.info(`${''.padEnd(62)} calls  p50 ms  p99 ms  processor ms`);
    const row = (title: string, list: number[], cpu?: number) => {
      const sorted = list.toSorted((a, b) => a - b);
      const at = (part: number) => (sorted[Math.floor(sorted.length * part)] ?? 0).toFixed(0);
      const figures = [String(list.length).padStart(6), at(0.5).padStart(7), at(0.99).padStart(7)];
      console.info(title.padEnd(61), ...figures, (cpu?.toFixed(2) ?? '').padStart(13));
    };
    for (const [call, list] of times) row(call, list, alone.get(call));
    row('all', [...times.values()].flat());
    console.info(
      `${failed} failed; ${percent(share)} of a processor, ${Math.round(after.memory / 1e6)} MB`,
    );
  } finally {
    service.kill();
  }
}

const percent = (share: number) => `${Math.round(share * 100)} %`;

/** Everybody stands somewhere along a line. */
async function signIn(apiUrl: string, emails: string[], password: string): Promise<Home[]> {
  const homes: Home[] = [];
  const waiting = [...emails.entries()];
  const next = async () => {
    for (let one = waiting.pop(); one; one = waiting.pop()) {
      const [index, emailOrPhone] = one;
      const body = { emailOrPhone, password, role: 'CLIENT' };
      const { text } = await ask(`${apiUrl}/auth/login`, '', body);
      const line = DIRECTIONS[index % DIRECTIONS.length]?.line ?? [];
      const { lat = 0, lng = 0 } = line[index % line.length] ?? {};
      homes.push({ token: JSON.parse(text).data.token, here: `lat=${lat}&lng=${lng}` });
    }
  };
  await Promise.all(Array.from({ length: 8 }, next));
  return homes;
}

main().then(
  () => process.exit(),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
