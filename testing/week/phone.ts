import { ambiguousMatchingFailure, isRefusal } from '@/core/api/ambiguousFailure';

import type { Chance } from './chance';

/** One person's phone, with what the app has stored on it and its latest requests. */
export interface Phone {
  readonly owner: string;
  stored: [string, string][];
  readonly requests: string[];
}

export const newPhone = (owner: string): Phone => ({ owner, stored: [], requests: [] });

/** Fails with the phone's latest requests, which show how it came to the failure. */
export function must({ owner, requests }: Phone, isSo: unknown, what: string): void {
  if (!isSo) throw new Error(`${owner}: ${what}\n${requests.join('\n')}`);
}

/** The service may refuse, or the connection may be gone. People then look again a minute later. */
export async function unlessRefused(actions: () => Promise<unknown>): Promise<void> {
  await actions().catch((failure) => {
    if (!isRefusal(failure) && !ambiguousMatchingFailure(failure)) throw failure;
  });
}

const REQUESTS_KEPT = 40;
/** The path without its query and the ids in it. */
const placeOf = (path: string) => path.replace(/\?.*/, '').replace(/\/[^/]*\d[^/]*/g, '/…');
const messageOf = (text: string) => /"message":"([^"]*)"/.exec(text)?.[1] ?? '';
const lost = () => new TypeError('Network request failed');

type Fate = 'good' | 'unsent' | 'unheard' | 'twice' | 'off';

/**
 * The connection of all phones, of which one is in use at a time. Now and then, a request never
 * leaves the phone, takes effect although its answer is lost, or arrives twice. Or the phone itself
 * switches off in the middle of an action.
 */
export function createBadConnection(chance: Chance, now: () => number) {
  const connectedFetch = globalThis.fetch;
  let phone = newPhone('');
  let isOff = false;
  let troublePercent = 0;
  const faults: string[] = [];
  const outcomes = new Map<string, number>();
  const count = (what: string) => outcomes.set(what, (outcomes.get(what) ?? 0) + 1);

  function fateOf(isAction: boolean): Fate {
    if (isOff) return 'off';
    if (!chance.percent(troublePercent)) return 'good';
    return chance.of(['unsent', 'unheard', 'off', isAction ? 'twice' : 'unheard'] as const);
  }

  globalThis.fetch = async (address, request) => {
    const method = request?.method ?? 'GET';
    const path = String(address).replace(/^.*\/api\/v1/, '');
    const fate = fateOf(method !== 'GET');
    const note = (outcome: unknown) => {
      const body = typeof request?.body === 'string' ? request.body.slice(0, 200) : '';
      phone.requests.push(
        `${new Date(now()).toISOString()} ${method} ${path} ${body} → ${outcome}`,
      );
      if (phone.requests.length > REQUESTS_KEPT) phone.requests.shift();
    };
    if (fate === 'unsent' || isOff) {
      note('never sent');
      throw lost();
    }
    // Compressing an answer would take longer than everything else that the service does for it.
    const plain = { ...request, headers: { ...request?.headers, 'accept-encoding': 'identity' } };
    const sent = Array.from({ length: fate === 'twice' ? 2 : 1 }, () =>
      connectedFetch(address, plain),
    );
    const answer = (await Promise.all(sent)).at(-1)!;
    const text = answer.status < 400 ? '' : await answer.clone().text();
    note(`${answer.status} ${text} ${fate === 'good' ? '' : fate}`.trim());
    // A service that is about to die answers 503. These mean that the app or the service is wrong.
    if ([400, 401, 403, 500].includes(answer.status) && !path.startsWith('/auth/')) {
      faults.push(`${phone.owner}: ${phone.requests.at(-1)}`);
    }
    count(`${method} ${placeOf(path)} ${answer.status} ${messageOf(text)}`);
    if (fate === 'off') isOff = true;
    if (fate === 'off' || fate === 'unheard') throw lost();
    return answer;
  };

  return {
    /** Answers that nobody should ever get. */
    faults,
    /** What the service has answered, and how often. */
    outcomes: () => [...outcomes].map(([what, times]) => `${times} ${what}`).join('\n'),
    setTrouble(percent: number) {
      troublePercent = percent;
    },
    async use(next: Phone, actions: () => Promise<unknown>): Promise<void> {
      phone = next;
      isOff = false;
      const memory = globalThis.keltoPhoneMemory!;
      memory.clear();
      for (const [key, value] of phone.stored) memory.set(key, value);
      await actions();
      phone.stored = [...memory];
    },
    mend() {
      globalThis.fetch = connectedFetch;
    },
  };
}
