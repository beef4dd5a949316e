import type { PGlite } from '@electric-sql/pglite';
import { statfs } from 'node:fs/promises';

/** PostgreSQL writes all twice, and begins each part of its own journal with 16 MB. */
const LEAST_ROOM = 48 * 2 ** 20;

/** PostgreSQL's codes for a disk, a memory or a program that failed; without a code the last did. */
const BROKEN = /^(53|58|XX|$)/;

type Answer = Promise<{ rows: object[] }>;

/**
 * A PostgreSQL inside this process. After some failures, as on a full disk, it would spin with the next
 * question and hold up the whole service for ever: each of them is asked after the last was answered, and
 * a broken one is replaced first. It says no farewell, since that is a question, too.
 */
export async function openEmbedded(folder: string) {
  // Tests and a service with a server of its own never load it.
  const { PGlite } = await import('@electric-sql/pglite');
  let database: PGlite | null = await PGlite.create(folder);
  let last: Promise<unknown> = Promise.resolve();

  async function ask(text: string, values?: unknown[]): Answer {
    // Each vain attempt to open it would cost memory.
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
