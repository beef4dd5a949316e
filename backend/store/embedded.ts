import type { PGlite } from '@electric-sql/pglite';
import { execFile } from 'node:child_process';
import { statfs } from 'node:fs/promises';
import { promisify } from 'node:util';

import { runTask } from '../clock';

/**
 * The free disk space that PostgreSQL needs, in bytes. It writes everything twice, and its log
 * grows by 16 MB at a time.
 */
const LEAST_ROOM = 48 * 2 ** 20;

/**
 * PostgreSQL's error codes for a failure of the disk, the memory or the program itself. An error
 * without a code comes from the program, too.
 */
const BROKEN = /^(53|58|XX|$)/;

/**
 * How many letters are written before the folder is tidied up. On a server, PostgreSQL does that by
 * itself. Here, its log and the former versions of changed records would grow until the disk is
 * full.
 */
const TIDY_AFTER = 64 * 2 ** 20;

/**
 * Finds the tables with many former versions, by the rule of a PostgreSQL server. Removing them
 * from a year of rides takes so long that the whole service stands still for seconds. Photos and
 * other long texts are in a table of their own, where it is quick.
 */
const CLUTTERED = `select relid::regclass::text as name from pg_stat_all_tables
where n_dead_tup > 50 + 0.2 * n_live_tup`;

/**
 * After a start, PostgreSQL no longer knows how many former versions there are. A new database has
 * no tables yet.
 */
const AT_START = `select 'records' as name where to_regclass('records') is not null`;

/**
 * Makes PostgreSQL count the former versions now. By itself, it does so at most once a second, and
 * then `CLUTTERED` misses those of a quick series of changes.
 */
const COUNT_NOW = 'select pg_stat_force_next_flush()';

/**
 * Makes the system write everything to the disk now. It would otherwise take half a minute, and this
 * PostgreSQL never waits for it. After a checkpoint, the log can no longer restore the tables: if the
 * power failed before they are on the disk, the database could never be opened again.
 */
const flush = (folder: string) => promisify(execFile)('sync', ['-f', folder]);

type Answer = Promise<{ rows: object[] }>;

/**
 * Opens a PostgreSQL inside this process. After some errors, such as a full disk, its next query
 * would never end and would block the whole service. Queries therefore run one at a time, and after
 * such an error the next one opens the database again. The old one isn't closed first, since
 * closing is a query, too.
 */
export async function openEmbedded(folder: string) {
  // Loaded only here: tests, and services with a database server, don't need it.
  const { PGlite } = await import('@electric-sql/pglite');
  let database: PGlite | null = await PGlite.create(folder);
  let last: Promise<unknown> = Promise.resolve();
  // The first time is right after the first query, before anybody uses the service.
  let written = Infinity;

  async function ask(text: string, values?: unknown[]): Answer {
    // Check the free space first, since each failed attempt to open the database costs memory.
    const disk = await statfs(folder).catch(() => null);
    if (disk && disk.bavail * disk.bsize < LEAST_ROOM) throw new Error('The disk is full.');
    database ??= await PGlite.create(folder);
    try {
      return await database.query<object>(text, values);
    } catch (error) {
      if (BROKEN.test((error as { code?: string }).code ?? '')) database = null;
      throw error;
    }
  }

  async function tidyUp(): Promise<void> {
    if (written < TIDY_AFTER) return;
    const isStart = written === Infinity;
    written = 0;
    await ask(COUNT_NOW);
    const { rows } = await ask(isStart ? AT_START : CLUTTERED);
    for (const { name } of rows as { name: string }[]) await ask(`vacuum ${name}`);
    await ask('checkpoint');
    // Nobody waits for it, since a busy disk may take long.
    void runTask(() => flush(folder));
  }

  function query(text: string, values: unknown[] = []): Answer {
    const answer = last.then(() => ask(text, values));
    for (const value of values) if (typeof value === 'string') written += value.length;
    // The caller handles an error of the query. One in tidying up is only logged.
    last = answer.then(
      () => runTask(tidyUp),
      () => undefined,
    );
    return answer;
  }

  let lastLook: Promise<unknown> = Promise.resolve();
  return {
    query,
    /** For reads that may take a while. Other queries have to wait for only one of them. */
    look(text: string, values: unknown[]): Answer {
      const answer = lastLook.then(() => query(text, values));
      lastLook = answer.catch(() => undefined);
      return answer;
    },
    async close(): Promise<void> {
      await last;
      await database?.close();
    },
  };
}
