import type { PGlite } from '@electric-sql/pglite';
import { statfs } from 'node:fs/promises';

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

  function query(text: string, values?: unknown[]): Answer {
    const answer = last.then(() => ask(text, values));
    last = answer.catch(() => undefined);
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
