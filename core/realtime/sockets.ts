import type { Socket, SocketOptions, ManagerOptions } from 'socket.io-client';

import { SERVICE_ORIGIN } from '@/core/settings';

const OPTIONS = {
  forceNew: true,
  reconnection: true,
  reconnectionAttempts: Infinity,
  reconnectionDelay: 800,
  reconnectionDelayMax: 5000,
  randomizationFactor: 0.35,
  timeout: 10_000,
  transports: ['websocket', 'polling'],
  // Some networks let no web sockets through: without this, the client would never try polling.
  tryAllTransports: true,
};

/**
 * Loads the client's script. Resolves to a function that creates a socket to the service. The
 * socket reconnects by itself.
 */
export async function loadSockets() {
  const { io } = await import('socket.io-client');
  return (options?: Partial<ManagerOptions & SocketOptions>): Socket =>
    io(SERVICE_ORIGIN, { ...OPTIONS, ...options });
}
