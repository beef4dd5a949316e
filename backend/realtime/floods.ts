import type { Server } from 'socket.io';

/** More than any screen sends within `PERIOD_MS`. */
const MOST_MESSAGES = 40;
/**
 * How often a connection may ask for a channel within `PERIOD_MS`. The app does so once. Hundreds
 * of requests would fit into one small call, and each keeps some kilobytes.
 */
const MOST_CHANNELS = 2;
const PERIOD_MS = 10_000;
/**
 * How long a connection may send without fetching anything. The service asks every 25 seconds
 * whether it is still there, so the app fetches something at least that often. Everything that a
 * connection doesn't fetch stays in memory.
 */
const LONGEST_DEAF_MS = 60_000;

interface Packet {
  type: string;
  data?: unknown;
}

const isForChannel = ({ type, data }: Packet) =>
  type === 'message' && typeof data === 'string' && data.startsWith('0');

/**
 * Closes connections that send too many messages, since everybody else waits while these are read,
 * and those that send without fetching anything. It counts what arrives on the connection itself,
 * because a stranger needs no channel to send.
 */
export function hangUpOnFloods(io: Server): void {
  io.engine.on('connection', (connection) => {
    let messages = 0;
    let channels = 0;
    let since = performance.now();
    let fetchedAt = since;
    connection.on('flush', () => {
      fetchedAt = performance.now();
    });
    connection.on('packet', (packet: Packet) => {
      const now = performance.now();
      if (now - since > PERIOD_MS) [messages, channels, since] = [0, 0, now];
      if (isForChannel(packet)) channels += 1;
      else messages += 1;
      const isFlood = messages > MOST_MESSAGES || channels > MOST_CHANNELS;
      if (isFlood || now - fetchedAt > LONGEST_DEAF_MS) connection.close(true);
    });
  });
}
