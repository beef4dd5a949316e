import type { FastifyReply, FastifyRequest } from 'fastify';

import type { Clock } from '../clock';
import type { Api } from './server';

export interface Fault {
  /** Waits before the call takes effect. */
  delayMs?: number;
  /** Refuses with this status; the call has no effect. */
  status?: number;
  message?: string;
  /** Header `retry-after`, in seconds or as any text. */
  retryAfter?: number | string;
  /** Sent in place of the answer; the call takes effect unless there is a `status`. */
  body?: string;
  /** The call takes effect, but its answer never arrives. */
  lostAnswer?: boolean;
}

interface Rule {
  path: string | RegExp;
  fault: Fault;
  once: boolean;
}

const MOST_COUNTED = 1000;

/** Makes calls fail on purpose. Paths are written as in the app, without the query: "/auth/me". */
export class Faults {
  #rules: Rule[] = [];
  #calls = new Map<string, number>();

  /** Applies to the next call to this path. Several faults are used one after the other. */
  next(path: string | RegExp, fault: Fault): void {
    this.#rules.push({ path, fault, once: true });
  }

  /** Applies to every call to this path, until `clear`. */
  always(path: string | RegExp, fault: Fault): void {
    this.#rules.push({ path, fault, once: false });
  }

  clear(): void {
    this.#rules = [];
  }

  /** How many calls to this path there have been. */
  calls(path: string): number {
    return this.#calls.get(path) ?? 0;
  }

  take(path: string): Fault | undefined {
    this.#count(path);
    const fitting = this.#rules.filter((each) =>
      typeof each.path === 'string' ? each.path === path : each.path.test(path),
    );
    const rule = fitting.find(({ once }) => once) ?? fitting[0];
    if (rule?.once) this.#rules = this.#rules.filter((other) => other !== rule);
    return rule?.fault;
  }

  /** Only remembers the latest paths, since anybody can call any number of them. */
  #count(path: string): void {
    const count = this.calls(path) + 1;
    this.#calls.delete(path);
    this.#calls.set(path, count);
    const [oldest] = this.#calls.keys();
    if (this.#calls.size > MOST_COUNTED && oldest !== undefined) this.#calls.delete(oldest);
  }
}

export function injectFaults(api: Api, faults: Faults, clock: Clock): void {
  const chosen = new WeakMap<FastifyRequest, Fault>();

  api.addHook('onRequest', async (request, reply) => {
    const fault = faults.take(pathOf(request));
    if (!fault) return undefined;
    chosen.set(request, fault);
    const { delayMs, status, message, retryAfter } = fault;
    if (delayMs) await new Promise<void>((resolve) => void clock.after(delayMs, resolve));
    if (retryAfter !== undefined) reply.header('retry-after', String(retryAfter));
    if (!status) return undefined;
    const body = JSON.stringify({ ok: status < 400, message });
    return reply.code(status).type('application/json').send(body);
  });

  api.addHook('onSend', async (request, reply, payload) => {
    const fault = chosen.get(request);
    if (fault?.lostAnswer) cutConnection(request, reply);
    return fault?.body ?? payload;
  });
}

const pathOf = ({ url }: FastifyRequest) => url.replace(/\?.*$/, '').replace(/^\/api\/v1/, '');

function cutConnection(request: FastifyRequest, reply: FastifyReply): void {
  reply.hijack();
  request.raw.socket.destroy();
}
