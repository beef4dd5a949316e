import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import type { Client, QueryConfig } from 'pg';

import { readingClient } from './readingClient';
import { Replaced } from './store';

/** A PostgreSQL database, either embedded or on a server. */
export interface Database {
  query(text: string, values?: unknown[], longestMs?: number): Promise<{ rows: object[] }>;
  /**
   * For reads that may take a while. On a server they have their own connection, so that no other
   * query has to wait.
   */
  look(text: string, values: unknown[]): Promise<{ rows: object[] }>;
  close(): Promise<void>;
}

/** The number of the lock that shows a second service that this database is in use. */
const IN_USE = 7_211_955;
const TRY_LOCK = 'select pg_try_advisory_lock($1) as free';
/**
 * Ends a connection that this service has given up. The server may still be busy with it, and hold
 * its lock.
 */
const END_FORMER = `select pg_terminate_backend(pid) from pg_locks
where locktype = 'advisory' and objid = $1 and pid = $2`;
/**
 * The lock lasts as long as the connection. With these settings, the server soon notices that this
 * service is gone, even while it is sending a result. Old servers don't know the last setting.
 */
const KEEP_ALIVE = `set tcp_keepalives_idle = 10; set tcp_keepalives_interval = 5;
set tcp_keepalives_count = 3;
select set_config(name, '25000', false) from pg_settings where name = 'tcp_user_timeout'`;

/**
 * This table says which service started on the database last. A service that was cut off sees here
 * whether another one has taken over.
 */
const OWNER = `create table if not exists owner (id integer primary key, token text not null)`;
const CLAIM = `insert into owner values (1, $1) on conflict (id) do update set token = $1`;

/** A connection counts as dead if a query takes longer, since a broken network reports no error. */
const QUERY_MS = 10_000;
const FAREWELL_MS = 2000;
/**
 * How long a service tries to connect when it starts. The database may be starting, too, or still
 * hold the lock of a service that has crashed.
 */
const FIRST_MS = 60_000;
const FIRST_PAUSE_MS = 1000;
/**
 * If the database was down when this service started, the service that used it before may connect
 * first, since it may have changes to save.
 */
const FORMER_MS = 6000;
const LOCK_PAUSE_MS = 250;
const FIRST_LOCK_TRIES = FIRST_MS / LOCK_PAUSE_MS;
// The lock of a connection that this service gave up is free after a few tries.
const LOCK_TRIES = 20;
/**
 * Errors that waiting doesn't solve: an invalid address, and PostgreSQL's own errors, except those
 * of a server that is starting, stopping or overloaded.
 */
const FINAL = /^(?!08|53|57)\d|^ERR_/;
/** What `pg` says if the server asks for a password that the address doesn't have. */
const NO_PASSWORD = /client password must be/;

/**
 * Connects to a database on a PostgreSQL server. Only one service may use that database at a time.
 * If the connection is lost, the next query opens a new one.
 */
export async function openServer(url: string): Promise<Database> {
  const { Client } = await import('pg');
  const token = randomUUID();
  let client: Client | null = null;
  /** The server's process id for the last connection. */
  let former: number | null = null;

  /**
   * Doesn't wait for the connection to close, since on a broken network that would never happen.
   */
  const hangUp = () => {
    void client?.end().catch(() => undefined);
    client = null;
  };

  async function connect({ isFirst = false, wasAway = false } = {}) {
    const next = new Client({
      connectionString: url,
      connectionTimeoutMillis: 10_000,
      query_timeout: QUERY_MS,
      keepAlive: true,
      keepAliveInitialDelayMillis: 10_000,
    });
    next.on('error', () => {
      if (client === next) client = null;
    });
    try {
      await next.connect();
      await next.query(KEEP_ALIVE);
      if (former !== null) await next.query(END_FORMER, [IN_USE, former]);
      if (wasAway) await pause(FORMER_MS);
      const isFree = await isSoonFree(next, isFirst ? FIRST_LOCK_TRIES : LOCK_TRIES);
      if (isFirst) {
        if (!isFree) throw new Replaced('Another Kelto service already uses this database.');
        await next.query(OWNER);
        await next.query(CLAIM, [token]);
      }
      const { rows } = await next.query('select token from owner');
      if (rows[0]?.token !== token) {
        throw new Replaced('Another Kelto service has used this database meanwhile.');
      }
      if (!isFree) throw new Error('The database still works for a connection that is gone.');
    } catch (error) {
      void next.end().catch(() => undefined);
      throw error;
    }
    client = next;
    former = numberOf(next);
    return next;
  }

  /** Tries for a while, since the database may start at the same time as this service. */
  async function connectFirst() {
    const end = performance.now() + FIRST_MS;
    for (let tries = 1; ; tries += 1) {
      try {
        return await connect({ isFirst: true, wasAway: tries > 1 });
      } catch (error) {
        const { message, code = '' } = error as Error & { code?: string };
        const reason = message || code;
        if (NO_PASSWORD.test(reason)) {
          const advice = 'DATABASE_URL needs a password: postgres://NAME:PASSWORD@localhost/kelto';
          throw new Error(advice, { cause: error });
        }
        if (error instanceof Replaced || FINAL.test(code) || performance.now() > end) {
          throw new Error(`DATABASE_URL can't be used: ${reason}`, { cause: error });
        }
        if (tries === 1)
          console.info(`The database doesn’t answer. Trying again for a minute: ${reason}`);
        await pause(FIRST_PAUSE_MS);
      }
    }
  }

  /**
   * Queries that come at the same time share one new connection. Each new one ends the connection
   * before it, so a second one would end the first.
   */
  let connecting: Promise<Client> | null = null;
  function connectAgain(): Promise<Client> {
    connecting ??= connect().finally(() => {
      connecting = null;
    });
    return connecting;
  }

  await connectFirst();
  const reading = readingClient(url);
  return {
    look: (text, values) => reading.query(text, values),
    async query(text, values, query_timeout = QUERY_MS) {
      const current = client ?? (await connectAgain());
      const question: QueryConfig & { query_timeout: number } = { text, values, query_timeout };
      try {
        return await current.query(question);
      } catch (error) {
        // The database's own errors have a code. After any other error, the connection may be dead.
        if (!(error as { code?: string }).code) hangUp();
        throw error;
      }
    },
    close: async () => {
      reading.hangUp();
      const farewell = client?.end().catch(() => undefined);
      await Promise.race([farewell, pause(FAREWELL_MS, undefined, { ref: false })]);
    },
  };
}

async function isSoonFree(client: Client, tries: number): Promise<boolean> {
  for (let attempt = 1; attempt <= tries; attempt += 1) {
    const { rows } = await client.query(TRY_LOCK, [IN_USE]);
    if (rows[0]?.free) return true;
    if (attempt === LOCK_TRIES + 1)
      console.info('Another service still uses the database. Waiting for it to stop.');
    await pause(LOCK_PAUSE_MS);
  }
  return false;
}

/** The server's process id for a connection, which the client's types lack. */
const numberOf = (client: Client): number | null =>
  (client as Client & { processID?: number }).processID ?? null;
