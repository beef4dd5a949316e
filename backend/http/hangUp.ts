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
