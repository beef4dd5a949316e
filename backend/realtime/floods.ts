import type { Server } from 'socket.io';

/** More than any screen sends within `PERIOD_MS`. */
const MOST_MESSAGES = 40;
/**
 * How often a connection may ask for a channel within `PERIOD_MS`. The app does so once. Thousands
 * of requests would fit into one small call, and each keeps some kilobytes.
 */
const MOST_CHANNELS = 2;
const PERIOD_MS = 10_000;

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
    let messages = 0;
    let channels = 0;
    let since = performance.now();
    connection.on('packet', (packet: Packet) => {
      const now = performance.now();
      if (now - since > PERIOD_MS) [messages, channels, since] = [0, 0, now];
      if (isForChannel(packet)) channels += 1;
      else messages += 1;
      if (messages > MOST_MESSAGES || channels > MOST_CHANNELS) connection.close(true);
    });
  });
}
