import type { PGlite } from '@electric-sql/pglite';
import { statfs } from 'node:fs/promises';

/** The free room that PostgreSQL needs: it writes everything twice, and its journal grows by 16 MB at a time. */
const LEAST_ROOM = 48 * 2 ** 20;

/** PostgreSQL's codes for a failure of disk, memory or program. A failure without a code is the program's. */
const BROKEN = /^(53|58|XX|$)/;

type Answer = Promise<{ rows: object[] }>;

/**
 * A PostgreSQL inside this process. After some failures, such as a full disk, its next query would never end
 * and hold up the whole service. So queries run one after the other, and a database that has failed is
 * replaced before the next one. It isn't closed first, since closing is a query, too.
 */
export async function openEmbedded(folder: string) {
  // Loaded only here: tests, and services with a database server, don't need it.
  const { PGlite } = await import('@electric-sql/pglite');
  let database: PGlite | null = await PGlite.create(folder);
  let last: Promise<unknown> = Promise.resolve();

  async function ask(text: string, values?: unknown[]): Answer {
    // Each failed attempt to open the database would cost memory.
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

  return {
    query(text: string, values?: unknown[]): Answer {
      const answer = last.then(() => ask(text, values));
      last = answer.catch(() => undefined);
      return answer;
    },
    async close(): Promise<void> {
      await last;
      await database?.close();
    },
  };
}
