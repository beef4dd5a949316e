import type { Server } from 'node:http';
import type { Socket } from 'node:net';

/**
 * Yields a function that closes a server and all its connections. The server itself forgets a connection
 * that became a WebSocket, and then waits for the other side to hang up: a frozen page or a phone without
 * network never does.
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
