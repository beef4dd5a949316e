import type { Server } from 'socket.io';

/** More than any screen sends within `PERIOD_MS`. */
const MOST_MESSAGES = 40;
const PERIOD_MS = 10_000;

/** Closes sockets that send too many messages, since everybody else waits while these are read. */
export function hangUpOnFloods(io: Server): void {
  io.on('connection', (socket) => {
    let count = 0;
    let since = performance.now();
    socket.use((_, next) => {
      const now = performance.now();
      if (now - since > PERIOD_MS) [count, since] = [0, now];
      count += 1;
      if (count <= MOST_MESSAGES) next();
      else socket.disconnect(true);
    });
  });
}
