import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/**
 * Returns a function that closes a server and all its connections. By itself, the server would wait
 * for the other side to close its WebSockets, which a frozen page or a phone without a network
 * never does.
 */
export function hangUpOn(server: Server): () => void {
  const connections = new Set<Socket>();
  server.on('connection', (socket: Socket) => {
    connections.add(socket);
    socket.once('close', () => connections.delete(socket));
  });
  return () => {
    server.close();
    for (const socket of connections) socket.destroy();
  };
}

/**
 * Safari on iPhones may send about thirty calls at once when the home opens, and more before a slow
 * network has brought the answers. Other browsers, the app and proxies wait for each answer.
 */
const MOST_UNANSWERED = 100;

/**
 * Closes connections that send many calls without reading the answers. Over a thousand calls fit
 * into one packet, and their answers stay in memory until the other side reads them, which may be
 * never.
 */
export function hangUpOnQueues(server: Server): void {
  const unanswered = new WeakMap<Socket, number>();
  const count = (socket: Socket, more: number) => {
    const calls = (unanswered.get(socket) ?? 0) + more;
    unanswered.set(socket, calls);
    return calls;
  };
  server.prependListener('request', ({ socket }, answer) => {
    answer.once('close', () => count(socket, -1));
    if (count(socket, 1) > MOST_UNANSWERED) socket.destroy();
  });
}

/**
 * Closes connections that ask for another protocol anywhere but at `path`. Nobody would answer them,
 * and Node.js has no time limit for them.
 */
export function hangUpOnOtherUpgrades(server: Server, path: string): void {
  server.on('upgrade', ({ url }, socket) => {
    if (!url?.startsWith(path)) socket.destroy();
  });
}
