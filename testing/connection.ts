import { connect, createServer, type Socket } from 'node:net';

/**
 * A connection between the app's address and a service that listens elsewhere. It can be cut
 * openly, so that both sides are told, or silently, so that each thinks the other has nothing to
 * say. In a dead zone, calls wait forever.
 */
export async function createConnection(servicePort: () => number) {
  const ends = new Set<Socket>();
  const hanging = new Set<Socket>();
  let isCut = false;
  let isDeadZone = false;
  let openingMs = 0;
  const server = createServer((app) => {
    app.on('error', () => {});
    if (openingMs > 0) setTimeout(join, openingMs, app);
    else join(app);
  });
  function join(app: Socket) {
    if (isDeadZone) {
      hanging.add(app);
      app.on('close', () => hanging.delete(app));
      // A socket that isn't read never reports that the other side has closed it.
      return void app.resume();
    }
    if (isCut || app.destroyed) return void app.destroy();
    const service = connect(servicePort(), '127.0.0.1');
    for (const end of [app, service]) {
      ends.add(end);
      const other = end === app ? service : app;
      end.on('error', () => {});
      end.on('close', () => {
        ends.delete(end);
        other.destroy();
      });
      end.pipe(other);
    }
    return undefined;
  }
  const { port } = new URL(process.env.EXPO_PUBLIC_API_URL ?? '');
  await new Promise<void>((ready) => void server.listen(Number(port), '127.0.0.1', ready));
  return {
    cut({ silently = false, deadZone = false } = {}) {
      isCut = true;
      isDeadZone = deadZone;
      for (const end of ends) {
        if (!silently) end.destroy();
        end.unpipe();
      }
    },
    /** Lets new connections through. Those that were cut stay dead. */
    mend() {
      isCut = false;
      isDeadZone = false;
    },
    /** How many calls have been neither answered nor given up. */
    hanging: () => hanging.size,
    /** Makes each new connection take this long. */
    slowDown(ms: number) {
      openingMs = ms;
    },
    close() {
      for (const end of [...ends, ...hanging]) end.destroy();
      server.close();
    },
  };
}
