import { once } from 'node:events';
import type { Server } from 'node:http';
import { createServer } from 'node:net';
import type { AddressInfo } from 'node:net';

/** A server that listens at one of these also accepts connections at 127.0.0.1. */
const INCLUDES_HOME = ['127.0.0.1', '0.0.0.0', '::'];

/**
 * Also accepts connections at 127.0.0.1, where this machine's browsers open the simulated phones.
 * With HOST, the server may only listen at another address, such as one in the local network.
 */
export async function listenAtHome(server: Server, host: string): Promise<void> {
  const { address, port } = server.address() as AddressInfo;
  if (host === 'localhost' || INCLUDES_HOME.includes(address)) return;
  const options = { allowHalfOpen: true, noDelay: true };
  const home = createServer(options, (socket) => server.emit('connection', socket));
  server.once('close', () => home.close());
  home.listen(port, '127.0.0.1');
  await once(home, 'listening');
}
