import type { AppName, SendApp } from './apps';

/**
 * During development, the apps' pages come from the bundlers that watch the sources. `setting` says
 * where these are: "web=http://127.0.0.1:4101 desk=http://127.0.0.1:4102".
 */
export function liveApps(setting: string): {
  sendApp: SendApp;
  /** Reads the page of the browser build. */
  readPage(): Promise<string>;
} {
  const addresses: Record<AppName, string> = Object.fromEntries(
    setting.split(' ').map((app) => app.split('=')),
  );

  const ask = (app: AppName, path: string) =>
    fetch(addresses[app] + path, { headers: { 'accept-encoding': 'identity' } });

  async function readPage(app: AppName) {
    const page = await (await ask(app, '/')).text();
    return page.replace('<head>', `<head>\n    ${directSockets(addresses[app])}`);
  }

  return {
    async sendApp(app, request, reply) {
      // The simulated phone's screen is a frame.
      const isPage = request.headers['sec-fetch-dest'] === 'iframe';
      if (!isPage) return reply.send(await ask(app, request.url));
      return reply.type('text/html; charset=utf-8').send(await readPage(app));
    },
    readPage: () => readPage('web'),
  };
}

/**
 * A page learns about changed modules through a socket to its own address. Connect it to the
 * bundler instead: the service restarts after each change in `backend/`, and would cut it.
 */
const directSockets = (bundler: string) => `<script>
      WebSocket = class extends WebSocket {
        constructor(address, ...rest) {
          const { pathname } = new URL(address);
          const isForBundler = ['/hot', '/message'].includes(pathname);
          super(isForBundler ? '${bundler.replace('http', 'ws')}' + pathname : address, ...rest);
        }
      };
    </script>`;
