import type { FastifyReply, FastifyRequest } from 'fastify';
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import { brotliCompressSync } from 'node:zlib';

/**
 * The page and the worker of the browser build, with stand-ins for what a browser on this machine
 * lacks.
 */

const SCRIPT = '<script type="module" src="/_desk/browser.ts"></script>';

/**
 * Added to the worker: the open page receives pushes, and hands them to the worker as a browser
 * would.
 */
const WORKER_EVENTS = `
self.addEventListener('message', ({ data }) => {
  if (!data?.deskEvent) return;
  const { payload } = data;
  self.dispatchEvent(
    Object.assign(new Event(data.deskEvent), {
      data: { json: () => payload },
      notification: { data: payload, close() {} },
      waitUntil: (work) => work.catch(() => undefined),
    }),
  );
});
`;

/** Reads the app's page, from its build or from its bundler. */
export type ReadPage = () => Promise<string>;

export async function sendBrowserPage(
  readPage: ReadPage,
  request: FastifyRequest,
  reply: FastifyReply,
) {
  const page = (await readPage()).replace('<head>', `<head>\n    ${SCRIPT}`);
  void reply.type('text/html; charset=utf-8').header('cache-control', 'no-cache');
  const takesBrotli = /\bbr\b/.test(String(request.headers['accept-encoding']));
  if (!takesBrotli) return reply.send(page);
  return reply.header('content-encoding', 'br').send(brotliCompressSync(page));
}

export async function sendBrowserWorker(reply: FastifyReply) {
  const worker = await readFile(path.resolve(__dirname, '../../public/sw.js'), 'utf8');
  return reply
    .type('text/javascript; charset=utf-8')
    .header('cache-control', 'no-cache')
    .send(worker + WORKER_EVENTS);
}
