import { mkdirSync } from 'node:fs';

import type { Database as Place } from '../settings';
import { lockFolder } from './folderLock';
import { Unstorable } from './store';
import type { Change, Store } from './store';

/** What both kinds of PostgreSQL have in common, the embedded one and a server. */
interface Database {
  query(text: string, values?: unknown[]): Promise<{ rows: object[] }>;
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

/** Opens the records in a PostgreSQL server, or in a folder of this machine without one. */
export async function openStore({ url, folder }: Place): Promise<Store> {
  const database = url ? await openServer(url) : await openFolder(folder);
  await database.query(TABLE);
  return {
    async load() {
      const { rows } = await database.query('select kind, id, document from records order by id');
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
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  const unlock = await lockFolder(folder);
  try {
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
    throw error;
  }
}

async function openServer(url: string): Promise<Database> {
  const { Client } = await import('pg');
  let client = new Client({ connectionString: url });
  let isLost = false;

  async function connect() {
    client = new Client({ connectionString: url, connectionTimeoutMillis: 10_000 });
    client.on('error', () => {
      isLost = true;
    });
    await client.connect();
    const { rows } = await client.query('select pg_try_advisory_lock($1) as free', [IN_USE]);
    if (!rows[0]?.free) {
      await client.end();
      throw new Error('Another Kelto service already uses this database.');
    }
    isLost = false;
  }

  await connect();
  return {
    async query(text, values) {
      if (isLost) await connect();
      return client.query(text, values);
    },
    close: () => client.end(),
  };
}
