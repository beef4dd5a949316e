import { mkdirSync } from 'node:fs';

import type { Database as Place } from '../settings';
import { openServer } from './databaseServer';
import type { Database } from './databaseServer';
import { openEmbedded } from './embedded';
import { lockFolder } from './folderLock';
import { ALL_PAST, PICTURE, Unstorable } from './store';
import type { Change, Store } from './store';

const TABLE = `create table if not exists records (
  kind text not null,
  id text not null,
  version integer not null,
  document jsonb not null,
  past_of text,
  primary key (kind, id)
);
create index if not exists records_awake on records (id) where past_of is null;
create index if not exists records_past on records (past_of) where past_of is not null`;

/**
 * Whether the table and its indexes exist. Creating them again would have to wait for a running
 * vacuum.
 */
const IS_READY = `select to_regclass('records_past') is not null as "isReady"`;

// One statement, so that a batch is written as a whole or not at all.
const WRITE = `with changes as (
  select * from jsonb_to_recordset($1::jsonb)
  as change(kind text, id text, document jsonb, "pastOf" text)
), gone as (
  delete from records using changes
  where records.kind = changes.kind and records.id = changes.id and changes.document is null
)
insert into records (kind, id, version, document, past_of)
select kind, id, 1, document, "pastOf" from changes where document is not null
on conflict (kind, id) do update
set document = excluded.document, version = records.version + 1,
past_of = coalesce(excluded.past_of, records.past_of)`;

const DELETE_PAST_AND_WRITE = WRITE.replace(
  'gone as (',
  'past as (delete from records where past_of is not null), gone as (',
);

/**
 * PostgreSQL's error codes for data that is invalid or too large, while the database itself works.
 */
const UNSTORABLE = /^(21|22|23|54)/;

/** The time limit for loading the whole town at the start. */
const LOAD_MS = 15 * 60_000;

/**
 * The time limit for a write, by the length of its text. After hours of an outage, a write is
 * large, and one that deletes everybody's history may delete years. If the limit were too short,
 * the same write would fail again and again.
 */
const writeMs = (letters: number, deletesPast: boolean) =>
  deletesPast ? LOAD_MS : 10_000 + letters / 1000;

/** Opens the store in a PostgreSQL server or, without a `url`, in a folder of this machine. */
export async function openStore({ url, folder }: Place): Promise<Store> {
  const database = url ? await openServer(url) : await openFolder(folder);
  const [{ isReady }] = (await database.query(IS_READY)).rows as [{ isReady: boolean }];
  const changes = isReady ? [] : TABLE.split(';');
  for (const change of changes) await database.query(change, [], LOAD_MS);
  return {
    async load() {
      const all = `select kind, id,
      case when kind = $1 then jsonb_build_object('id', id) else document end as document
      from records where past_of is null order by id`;
      const { rows } = await database.query(all, [PICTURE], LOAD_MS);
      return rows as Change[];
    },
    async picture(id) {
      const one = 'select document from records where kind = $1 and id = $2';
      const { rows } = await database.look(one, [PICTURE, id]);
      return (rows as { document: object }[])[0]?.document ?? null;
    },
    async pastOf(accountId) {
      const past = 'select kind, id, document from records where past_of = $1';
      const { rows } = await database.look(past, [accountId]);
      return rows as Change[];
    },
    async write(changes) {
      const documents = textOf(changes);
      const deletesPast = changes.some(({ kind }) => kind === ALL_PAST);
      await database
        .query(
          deletesPast ? DELETE_PAST_AND_WRITE : WRITE,
          [documents],
          writeMs(documents.length, deletesPast),
        )
        .catch((error: Error & { code?: string }) => {
          throw UNSTORABLE.test(error.code ?? '') ? new Unstorable(error.message) : error;
        });
    },
    close: () => database.close(),
  };
}

/**
 * Removes what PostgreSQL can't store: zero characters, and half an emoji, which remains when a
 * phone cuts off a text. Otherwise it would refuse the whole record.
 */
const storable = (_key: string, value: unknown) =>
  typeof value === 'string' ? value.replace(/\0|\p{Surrogate}/gu, '') : value;

/**
 * Throws `Unstorable` if the text gets too long for one string, as with some hundred photos after
 * an outage.
 */
function textOf(changes: readonly Change[]): string {
  try {
    return JSON.stringify(changes, storable);
  } catch (error) {
    throw new Unstorable((error as Error).message);
  }
}

async function openFolder(folder: string): Promise<Database> {
  const failed = (error: Error) => new Error(`DATA_FOLDER can't be used: ${error.message}`);
  let unlock = () => {};
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    unlock = await lockFolder(folder);
    const database = await openEmbedded(`${folder}/town`);
    return {
      query: (text, values) => database.query(text, values),
      look: (text, values) => database.look(text, values),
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
