import type { Server } from 'socket.io';

/** More than any screen sends. */
const MOST_MESSAGES = 40;
const PERIOD_MS = 10_000;

/** Closes the socket of somebody who sends without end, since all others wait while their messages are read. */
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
