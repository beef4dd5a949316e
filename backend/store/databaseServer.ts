import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import type { Client, QueryConfig } from 'pg';

import { readingLine } from './readingLine';
import { Replaced } from './store';

/** What both kinds of PostgreSQL have in common, the embedded one and a server. */
export interface Database {
  query(text: string, values?: unknown[], longestMs?: number): Promise<{ rows: object[] }>;
  /** For what may take a while: nothing else waits behind it. */
  look(text: string, values: unknown[]): Promise<{ rows: object[] }>;
  close(): Promise<void>;
}

/** A town's own number, by which a second service sees that this database is in use. */
const IN_USE = 7_211_955;
const TRY_LOCK = 'select pg_try_advisory_lock($1) as free';
/** Ends a line of ours that we gave up: the server may still work for it, and keep the lock. */
const END_FORMER = `select pg_terminate_backend(pid) from pg_locks
where locktype = 'advisory' and objid = $1 and pid = $2`;
/**
 * The lock stands and falls with the line: the server must notice too when we are gone, also while an
 * answer is on its way to us. Old servers don't know the last setting.
 */
const KEEP_ALIVE = `set tcp_keepalives_idle = 10; set tcp_keepalives_interval = 5;
set tcp_keepalives_count = 3;
select set_config(name, '25000', false) from pg_settings where name = 'tcp_user_timeout'`;

/** Who wrote there last: a service that was cut off may come back when others have been there. */
const OWNER = `create table if not exists owner (id integer primary key, token text not null)`;
const CLAIM = `insert into owner values (1, $1) on conflict (id) do update set token = $1`;

/** A network that is cut says nothing: then the line counts as dead. */
const QUERY_MS = 10_000;
const FAREWELL_MS = 2000;
/** At the start a database may start as well, or still keep the lock for a service that vanished. */
const FIRST_MS = 60_000;
const FIRST_PAUSE_MS = 1000;
/** Whoever used the database before it was away may have something to write, and asks every few seconds. */
const FORMER_MS = 6000;
const LOCK_PAUSE_MS = 250;
const FIRST_LOCK_TRIES = FIRST_MS / LOCK_PAUSE_MS;
// A line that we gave up ends within moments.
const LOCK_TRIES = 20;
/** No patience mends these: what PostgreSQL says, unless it starts, ends or is full, and a wrong address. */
const FINAL = /^(?!08|53|57)\d|^ERR_/;

/** A PostgreSQL server, for one service at a time. A line that was lost is replaced with the next query. */
export async function openServer(url: string): Promise<Database> {
  const { Client } = await import('pg');
  const token = randomUUID();
  let client: Client | null = null;
  /** The server's number of our last line. */
  let former: number | null = null;

  /** Also of a line that is silent, where no farewell would arrive. */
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
      if (!isFree) throw new Error('The database still works for a line that is gone.');
    } catch (error) {
      void next.end().catch(() => undefined);
      throw error;
    }
    client = next;
    former = numberOf(next);
    return next;
  }

  /** The database may start at the same time as we do. */
  async function connectFirst() {
    const end = performance.now() + FIRST_MS;
    for (let tries = 1; ; tries += 1) {
      try {
        return await connect({ isFirst: true, wasAway: tries > 1 });
      } catch (error) {
        const { message, code = '' } = error as Error & { code?: string };
        const reason = message || code;
        if (error instanceof Replaced || FINAL.test(code) || performance.now() > end) {
          throw new Error(`DATABASE_URL can't be used: ${reason}`, { cause: error });
        }
        if (tries === 1) console.info(`Waiting a minute for the database: ${reason}`);
        await pause(FIRST_PAUSE_MS);
      }
    }
  }

  /** Once for all who ask meanwhile: a second line would end the first, as one that we gave up. */
  let connecting: Promise<Client> | null = null;
  function connectAgain(): Promise<Client> {
    connecting ??= connect().finally(() => {
      connecting = null;
    });
    return connecting;
  }

  await connectFirst();
  const reading = readingLine(url);
  return {
    look: (text, values) => reading.query(text, values),
    async query(text, values, query_timeout = QUERY_MS) {
      const line = client ?? (await connectAgain());
      const question: QueryConfig & { query_timeout: number } = { text, values, query_timeout };
      try {
        return await line.query(question);
      } catch (error) {
        // An answer of the database has a code; without one nobody knows what became of the line.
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

async function isSoonFree(line: Client, tries: number): Promise<boolean> {
  for (let attempt = 1; attempt <= tries; attempt += 1) {
    const { rows } = await line.query(TRY_LOCK, [IN_USE]);
    if (rows[0]?.free) return true;
    if (attempt === LOCK_TRIES + 1)
      console.info('The database is still in use. Waiting for its end.');
    await pause(LOCK_PAUSE_MS);
  }
  return false;
}

/** The types of the client don't name it. */
const numberOf = (line: Client): number | null =>
  (line as Client & { processID?: number }).processID ?? null;
