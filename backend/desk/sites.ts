import staticFiles from '@fastify/static';
import type { FastifyPluginAsync } from 'fastify';

import { BUILT_FILES, sendBuiltApp } from './apps';
import { holdLine, sendAddresses, sendPageFile, sendPhonePage } from './deskPage';
import { siteOf } from './hosts';
import { liveApps } from './liveApps';

/** The pages of the service: which one answers depends on the name it was called by. */
export function sites({ live = process.env.LIVE_APPS } = {}): FastifyPluginAsync {
  return async (server) => {
    const apps = live ? liveApps(live) : null;
    apps?.follow(server);
    const sendApp = apps?.sendApp ?? sendBuiltApp;
    await server.register(staticFiles, BUILT_FILES);

    server.get('/_desk/line', holdLine);
    server.get('/_desk/*', sendPageFile);
    server.get('/*', (request, reply) => {
      const site = siteOf(request.host);
      if (!site) return sendAddresses(request, reply);
      // The phone's screen is a frame in a page. Both have the same address, so that the app sees
      // its own paths; the browser says which of the two it wants.
      const wanted = request.headers['sec-fetch-dest'] ?? 'document';
      void reply.header('vary', 'sec-fetch-dest, accept-encoding');
      if (site.app === 'desk' && wanted === 'document') return sendPhonePage(site.title, reply);
      return sendApp(site.app, request, reply);
    });
  };
}
