import type { Client } from 'pg';

const LONGEST_MS = 10_000;

/** A second connection to a PostgreSQL server, only for reads. The first query opens it. */
export function readingClient(url: string) {
  let connecting: Promise<Client> | null = null;

  async function connect(isCurrent: () => boolean): Promise<Client> {
    const { Client } = await import('pg');
    const client = new Client({
      connectionString: url,
      connectionTimeoutMillis: LONGEST_MS,
      query_timeout: LONGEST_MS,
      keepAlive: true,
      // Otherwise, a firewall may drop a quiet connection unnoticed, and the next photo would fail.
      keepAliveInitialDelayMillis: 10_000,
    });
    // A connection that was given up may still fail later. The new one stays open then.
    client.on('error', () => {
      if (isCurrent()) hangUp();
    });
    await client.connect();
    return client;
  }

  function hangUp(): void {
    void connecting?.then((client) => client.end()).catch(() => undefined);
    connecting = null;
  }

  return {
    async query(text: string, values: unknown[]): Promise<{ rows: object[] }> {
      connecting ??= connect(() => connecting === own);
      const own = connecting;
      try {
        return await (await own).query(text, values);
      } catch (error) {
        if (connecting === own) hangUp();
        throw error;
      }
    },
    hangUp,
  };
}
