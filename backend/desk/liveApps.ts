import type { FastifyInstance } from 'fastify';
import { request as ask } from 'node:http';
import type { IncomingMessage, RequestOptions } from 'node:http';
import type { Duplex } from 'node:stream';

import type { AppName, SendApp } from './apps';
import { siteOf } from './hosts';

type Addresses = Partial<Record<string, string>>;

/**
 * During development, the apps' pages come from the bundlers that watch the sources. `setting` says
 * where these are: "web=http://127.0.0.1:4101 desk=http://127.0.0.1:4102".
 */
export function liveApps(setting: string): {
  sendApp: SendApp;
  /** Reads the page of the browser build. */
  readPage(): Promise<string>;
  follow(server: FastifyInstance): void;
} {
  const addresses: Addresses = Object.fromEntries(setting.split(' ').map((app) => app.split('=')));

  const forward = (app: AppName, request: IncomingMessage): [string, RequestOptions] => {
    // The bundler only answers its own origin.
    const { origin: _, ...headers } = request.headers;
    const address = addresses[app] ?? '';
    const { host } = new URL(address);
    return [address + request.url, { method: request.method, headers: { ...headers, host } }];
  };

  return {
    sendApp(app, request, reply) {
      reply.hijack();
      ask(...forward(app, request.raw), (answer) => {
        reply.raw.writeHead(answer.statusCode ?? 502, answer.headers);
        answer.pipe(reply.raw);
      })
        .on('error', () => reply.raw.writeHead(503).end('The bundler is not ready yet: reload.'))
        .end();
    },

    readPage: async () => (await fetch(`${addresses.web}/`)).text(),

    /** Forwards the socket through which a page learns about changed modules. */
    follow(server) {
      server.server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
        const site = siteOf(request.headers.host ?? '');
        if (!site || request.url?.startsWith('/socket.io')) return;
        ask(...forward(site.app, request))
          .on('upgrade', (answer, upstream, first) => {
            const lines = answer.rawHeaders.flatMap((name, index, all) =>
              index % 2 === 0 ? [`${name}: ${all[index + 1]}`] : [],
            );
            socket.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join('\r\n')}\r\n\r\n`);
            socket.write(first);
            upstream.write(head);
            upstream.pipe(socket).pipe(upstream);
            upstream.on('error', () => socket.destroy());
            socket.on('error', () => upstream.destroy());
          })
          .on('error', () => socket.destroy())
          .end();
      });
    },
  };
}
