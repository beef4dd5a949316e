import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import type { QueryConfig } from 'pg';

import type { Database as Place } from '../settings';
import { lockFolder } from './folderLock';
import { Replaced, Unstorable } from './store';
import type { Change, Store } from './store';

/** What both kinds of PostgreSQL have in common, the embedded one and a server. */
interface Database {
  query(text: string, values?: unknown[], longestMs?: number): Promise<{ rows: object[] }>;
  close(): Promise<void>;
}

const TABLE = `create table if not exists records (
  kind text not null,
  id text not null,
  version integer not null,
  document jsonb not null,
  primary key (kind, id)
)`;

// One statement, so that a batch stands as a whole or not at all.
const WRITE = `with changes as (
  select * from jsonb_to_recordset($1::jsonb) as change(kind text, id text, document jsonb)
), gone as (
  delete from records using changes
  where records.kind = changes.kind and records.id = changes.id and changes.document is null
)
insert into records select kind, id, 1, document from changes where document is not null
on conflict (kind, id) do update
set document = excluded.document, version = records.version + 1`;

/** PostgreSQL's codes for what is wrong with the data or too large, not with the database. */
const UNSTORABLE = /^(21|22|23|54)/;

/** A town's own number, by which a second service sees that this database is in use. */
const IN_USE = 7_211_955;

/** A network that is cut says nothing: then the line counts as dead. */
const QUERY_MS = 10_000;
/** The whole town, at the start. */
const LOAD_MS = 120_000;
const FAREWELL_MS = 2000;

/** Opens the records in a PostgreSQL server, or in a folder of this machine without one. */
export async function openStore({ url, folder }: Place): Promise<Store> {
  const database = url ? await openServer(url) : await openFolder(folder);
  await database.query(TABLE);
  return {
    async load() {
      const all = 'select kind, id, document from records order by id';
      const { rows } = await database.query(all, [], LOAD_MS);
      return rows as Change[];
    },
    async write(changes) {
      const documents = JSON.stringify(changes, storable);
      await database.query(WRITE, [documents]).catch((error: Error & { code?: string }) => {
        throw UNSTORABLE.test(error.code ?? '') ? new Unstorable(error.message) : error;
      });
    },
    close: () => database.close(),
  };
}

/**
 * PostgreSQL knows no zero character and no half of an emoji, which a phone leaves when it cuts a text:
 * it would refuse the whole batch, and every later one with it.
 */
const storable = (_key: string, value: unknown) =>
  typeof value === 'string' ? value.replace(/\0|\p{Surrogate}/gu, '') : value;

async function openFolder(folder: string): Promise<Database> {
  const failed = (error: Error) => new Error(`DATA_FOLDER can't be used: ${error.message}`);
  let unlock = () => {};
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    unlock = await lockFolder(folder);
    // Tests and a service with a server of its own never load it.
    const { PGlite } = await import('@electric-sql/pglite');
    const database = await PGlite.create(`${folder}/town`);
    return {
      query: (text, values) => database.query<object>(text, values),
      async close() {
        await database.close();
        unlock();
      },
    };
  } catch (error) {
    unlock();
    throw failed(error as Error);
  }
}

/** Who wrote there last: a service that was cut off may come back when others have been there. */
const OWNER = `create table if not exists owner (id integer primary key, token text not null)`;
const CLAIM = `insert into owner values (1, $1) on conflict (id) do update set token = $1`;

async function openServer(url: string): Promise<Database> {
  const { Client } = await import('pg');
  const token = randomUUID();
  let client: InstanceType<typeof Client> | null = null;

  /** Also of a line that is silent, where no farewell would arrive. */
  const hangUp = () => {
    void client?.end().catch(() => undefined);
    client = null;
  };

  async function connect(isFirst: boolean) {
    const next = new Client({
      connectionString: url,
      connectionTimeoutMillis: 10_000,
      query_timeout: QUERY_MS,
      // The lock stands and falls with this line: both ends must notice when it is gone.
      keepAlive: true,
      keepAliveInitialDelayMillis: 10_000,
    });
    next.on('error', () => {
      if (client === next) client = null;
    });
    try {
      await next.connect();
      const { rows } = await next.query('select pg_try_advisory_lock($1) as free', [IN_USE]);
      if (!rows[0]?.free) throw new Replaced('Another Kelto service already uses this database.');
      await next.query(OWNER);
      if (isFirst) await next.query(CLAIM, [token]);
      const { rows: owners } = await next.query('select token from owner');
      if (owners[0]?.token !== token) {
        throw new Replaced('Another Kelto service has used this database meanwhile.');
      }
    } catch (error) {
      void next.end().catch(() => undefined);
      throw error;
    }
    client = next;
    return next;
  }

  await connect(true).catch((error: Error & { code?: string }) => {
    throw new Error(`DATABASE_URL can't be used: ${error.message || error.code}`);
  });
  return {
    async query(text, values, query_timeout = QUERY_MS) {
      const line = client ?? (await connect(false));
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
      const farewell = client?.end().catch(() => undefined);
      await Promise.race([farewell, pause(FAREWELL_MS, undefined, { ref: false })]);
    },
  };
}
