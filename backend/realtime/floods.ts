import type { Server } from 'socket.io';

/** More than any screen sends within `PERIOD_MS`. */
const MOST_MESSAGES = 40;
const PERIOD_MS = 10_000;
/**
 * How many messages a request for a channel counts as. The app asks for one on each connection.
 * Thousands of requests would fit into one small call, and each keeps some kilobytes.
 */
const CHANNEL_COST = 15;

interface Packet {
  type: string;
  data?: unknown;
}

const isForChannel = ({ type, data }: Packet) =>
  type === 'message' && typeof data === 'string' && data.startsWith('0');

/**
 * Closes connections that send too many messages, since everybody else waits while these are read.
 * It counts what arrives on the connection itself, because a stranger needs no channel to send.
 */
export function hangUpOnFloods(io: Server): void {
  io.engine.on('connection', (connection) => {
    let count = 0;
    let since = performance.now();
    connection.on('packet', (packet: Packet) => {
      const now = performance.now();
      if (now - since > PERIOD_MS) [count, since] = [0, now];
      count += isForChannel(packet) ? CHANNEL_COST : 1;
      if (count > MOST_MESSAGES) connection.close(true);
    });
  });
}
