import staticFiles from '@fastify/static';
import type { FastifyPluginAsync } from 'fastify';
import path from 'node:path';

import { giveDeskKey, isFromDesk } from '../http/deskKey';
import { BUILT_FILES, readBuiltPage, sendBuiltApp } from './apps';
import { sendBrowserPage, sendBrowserWorker } from './browserPage';
import {
  holdConnection,
  sendAddresses,
  sendBrowserControl,
  sendPageFile,
  sendPhonePage,
} from './deskPage';
import { siteOf } from './hosts';
import { liveApps } from './liveApps';

interface Options {
  live?: string;
  /** The key that a page needs for the developer's calls. */
  deskKey?: string;
  /**
   * The service can only be reached from this machine, so every page that is opened gets the key.
   */
  isDesk?: boolean;
}

/** The pages of the service. The host name in the address decides which one is sent. */
export function sites({
  live = process.env.LIVE_APPS,
  deskKey,
  isDesk = false,
}: Options = {}): FastifyPluginAsync {
  return async (server) => {
    const apps = live ? liveApps(live) : null;
    const sendApp = apps?.sendApp ?? sendBuiltApp;
    const readPage = apps?.readPage ?? readBuiltPage;
    await server.register(staticFiles, BUILT_FILES);

    server.addHook('onRequest', async (request, reply) => {
      if (!deskKey || !siteOf(request.host) || !isFromDesk(request)) return;
      const { desk } = request.query as { desk?: unknown };
      if (isDesk || desk === deskKey) giveDeskKey(request, reply, deskKey);
    });

    server.get('/_desk/connection', holdConnection);
    server.get('/_desk/control', sendBrowserControl);
    server.get('/_desk/:file', sendPageFile);
    server.get('/*', (request, reply) => {
      const site = siteOf(request.host);
      if (!site) return sendAddresses(request, reply);
      // The phone's screen is a frame in a page. Both have the same address, so that the app sees
      // its own paths; the browser says which of the two it wants.
      const wanted = request.headers['sec-fetch-dest'] ?? 'document';
      void reply.header('vary', 'sec-fetch-dest, accept-encoding');
      if (site.app === 'desk' && wanted === 'document') return sendPhonePage(site.title, reply);
      if (site.app === 'web') {
        const pathname = request.url.replace(/\?.*$/, '');
        if (pathname === '/sw.js') return sendBrowserWorker(reply);
        const isPage = !path.posix.extname(pathname) && /^(document|iframe)$/.test(wanted);
        if (isPage) return sendBrowserPage(readPage, request, reply);
      }
      return sendApp(site.app, request, reply);
    });
  };
}
