import { sign } from 'jsonwebtoken';
import { createHash } from 'node:crypto';

import { DAY_MS } from '@/domain/venezuelaTime';

import type { Sessions } from '../accounts/sessions';
import type { Clock } from '../clock';
import { Counts } from '../counts';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';
import type { Mode } from './phones';
import { signingKey } from './webPushKeys';
import type { WebPushKeys } from './webPushKeys';
import { sealMessage } from './webPushMessage';

export interface Subscription {
  endpoint: string;
  keys: { p256dh: string; auth: string };
}

type Post = (address: string, headers: Record<string, string>, body: Buffer) => Promise<number>;

interface Owner {
  readonly id: string;
  readonly accountId: string;
  /** As on a phone, the notifications stop when the session that asked for them ends. */
  readonly sessionId: string;
  readonly subscription: Subscription;
}

const NEW_OWNER: Omit<Owner, 'id' | 'accountId' | 'sessionId' | 'subscription'> = {};

/**
 * The endpoints of the simulated browsers on this machine begin with this. Their pushes go straight
 * to the open page, as for simulated phones.
 */
export const DESK_BROWSERS = 'https://desk.localhost/';

interface Options {
  sessions: Pick<Sessions, 'isAlive'>;
  journal: Journal;
  keys: WebPushKeys;
  clock: Clock;
  /** Undefined while browser push is off. Only open pages then get news, through live updates. */
  post: Post | undefined;
  toDesk?: (endpoint: string, payload: object) => void;
}

/**
 * An account's newest browsers, and how many messages of the same type they get in a minute. An
 * account may name any address, and could otherwise flood somebody else's server through this
 * service. Each type counts for itself, so that a flood of one never hides that a vehicle has
 * arrived.
 */
const MOST_BROWSERS = 10;
const MOST_MESSAGES = 30;
const MINUTE_MS = 60_000;

const TOKEN_SECONDS = 12 * 3600;
/** How long a message waits for a browser without a connection. Push services allow four weeks. */
const [LEAST_MS, MOST_MS] = [15 * MINUTE_MS, 28 * DAY_MS];

/** The browsers that get notifications, even while the app's page is closed. */
export class Browsers {
  /** By endpoint. A browser belongs to the account that signed in there last. */
  readonly owners: Records<Owner>;
  #of: (accountId: string) => readonly Owner[];
  readonly #sent: Counts;

  constructor(private readonly options: Options) {
    this.#sent = new Counts(options.clock);
    this.owners = new Records('browser', options.journal, NEW_OWNER);
    this.#of = this.owners.index(({ accountId }) => accountId);
  }

  get publicKey(): string {
    return this.options.keys.publicKey;
  }

  subscribe(
    { accountId, sessionId }: Pick<Owner, 'accountId' | 'sessionId'>,
    { endpoint, keys }: Subscription,
  ): void {
    // One session is one browser, which has one subscription at a time. Also remove this
    // subscription itself, so that it becomes the newest one.
    for (const { id, ...former } of this.#of(accountId)) {
      const isOver =
        former.sessionId === sessionId || !this.options.sessions.isAlive(former.sessionId);
      if (isOver) this.owners.remove(id);
    }
    this.owners.remove(endpoint);
    this.owners.add({ id: endpoint, accountId, sessionId, subscription: { endpoint, keys } });
    for (const { id } of this.#of(accountId).slice(0, -MOST_BROWSERS)) this.owners.remove(id);
  }

  unsubscribe(accountId: string, { endpoint }: Subscription): void {
    if (this.owners.get(endpoint)?.accountId === accountId) this.owners.remove(endpoint);
  }

  forgetAccount(accountId: string): void {
    for (const { id } of this.#of(accountId)) this.owners.remove(id);
  }

  /** With `until`, the message waits until then for browsers without a connection. */
  async push(
    accountId: string,
    mode: Mode,
    message: {
      type: string;
      title: string;
      body: string;
      tag?: string;
      actionPath?: string;
      requestId?: string;
      /** Shown without sound or vibration. */
      silent?: boolean;
    },
    until = 0,
  ) {
    const sent = `${accountId} ${message.type}`;
    if (this.#sent.endOf(sent, MOST_MESSAGES) > 0) return;
    this.#sent.add(sent, MINUTE_MS);
    const { post, toDesk, sessions } = this.options;
    const payload = { userId: accountId, targetMode: mode, ...message };
    const wait = this.#waitOf(message.tag, until);
    await Promise.all(
      this.#of(accountId).map(({ id, sessionId, subscription }) => {
        if (!sessions.isAlive(sessionId)) return this.owners.remove(id);
        if (subscription.endpoint.startsWith(DESK_BROWSERS)) {
          return toDesk?.(subscription.endpoint, payload);
        }
        return post && this.#send(post, subscription, JSON.stringify(payload), wait);
      }),
    );
  }

  async #send(
    post: Post,
    { endpoint, keys }: Subscription,
    text: string,
    wait: Record<string, string>,
  ): Promise<void> {
    try {
      const headers = { ...this.#headers(endpoint), ...wait };
      const status = await post(endpoint, headers, sealMessage(text, keys));
      if (status === 404 || status === 410) this.owners.remove(endpoint);
    } catch (error) {
      console.warn('A browser push couldn’t be sent:', error);
    }
  }

  /** Of several waiting messages with the same tag, a browser only gets the newest. */
  #waitOf(tag: string | undefined, until: number): Record<string, string> {
    const waitMs = Math.min(Math.max(LEAST_MS, until - this.options.clock.now()), MOST_MS);
    const ttl = String(Math.ceil(waitMs / 1000));
    if (!tag) return { ttl };
    // Push services accept at most 32 characters.
    return { ttl, topic: createHash('sha256').update(tag).digest('base64url').slice(0, 32) };
  }

  #headers(endpoint: string): Record<string, string> {
    const { keys, clock } = this.options;
    const claims = {
      aud: new URL(endpoint).origin,
      exp: Math.floor(clock.now() / 1000) + TOKEN_SECONDS,
      sub: 'mailto:soporte@example.com',
    };
    const token = sign(claims, signingKey(keys), { algorithm: 'ES256', noTimestamp: true });
    return {
      authorization: `vapid t=${token}, k=${keys.publicKey}`,
      'content-encoding': 'aes128gcm',
      'content-type': 'application/octet-stream',
      urgency: 'high',
    };
  }
}
