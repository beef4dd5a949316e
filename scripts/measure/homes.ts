/**
 * The open homes of `manyHomes.ts`, in their own process. Like a phone, each has one connection.
 */
import { Agent, request } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';

export interface Home {
  token: string;
  /** The passenger's place, as the query of a call. */
  here: string;
}

export interface Watch {
  apiUrl: string;
  homes: Home[];
  /** The calls of each home, and how often it sends them, in seconds. */
  calls: readonly (readonly [path: string, every: number])[];
  /** How long the homes are already open when the measurement begins. */
  warmMs: number;
  measuredMs: number;
}

export interface Waits {
  /** In milliseconds, by call. */
  times: [path: string, ms: number[]][];
  failed: number;
}

export const urlOf = (apiUrl: string, call: string, { here }: Home) =>
  apiUrl + call.replace('HERE', here);

export const newConnection = () => new Agent({ keepAlive: true, maxSockets: 1 });

/** Returns the time that the call took, in milliseconds. */
export function ask(agent: Agent, url: string, token: string): Promise<number> {
  const start = performance.now();
  return new Promise((resolve, reject) => {
    const headers = { authorization: `Bearer ${token}`, 'accept-encoding': 'gzip' };
    const call = request(url, { agent, headers }, (answer) => {
      answer.on('error', reject);
      answer.on('end', () => {
        if (answer.statusCode === 200) resolve(performance.now() - start);
        else reject(new Error(`${url}: ${answer.statusCode}`));
      });
      answer.resume();
    });
    call.on('error', reject);
    call.end();
  });
}

async function watch({ apiUrl, homes, calls, warmMs, measuredMs }: Watch): Promise<Waits> {
  const begin = performance.now() + warmMs;
  const end = begin + measuredMs;
  const times = new Map<string, number[]>(calls.map(([call]) => [call, []]));
  let failed = 0;
  const poll = async (agent: Agent, home: Home, [call, every]: readonly [string, number]) => {
    await sleep(Math.random() * every * 1000);
    while (performance.now() < end) {
      const ms = await ask(agent, urlOf(apiUrl, call, home), home.token).catch(() => null);
      if (ms === null) failed += 1;
      else if (performance.now() >= begin) times.get(call)?.push(ms);
      await sleep(every * 1000);
    }
  };
  for (const home of homes) {
    const agent = newConnection();
    for (const call of calls) void poll(agent, home, call);
  }
  await sleep(warmMs + measuredMs);
  return { times: [...times], failed };
}

if (process.argv[1] === import.meta.filename) {
  process.on('message', async (task: Watch) => {
    process.send?.(await watch(task));
  });
  process.on('disconnect', () => process.exit());
}
