import type { Server } from 'socket.io';

/** More than any screen sends. */
const MOST_MESSAGES = 40;
const PERIOD_MS = 10_000;

/** Whoever sends without end is hung up on: each message costs an answer that others wait for. */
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
