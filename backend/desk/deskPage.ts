import type * as Esbuild from 'esbuild';
import type { FastifyReply, FastifyRequest } from 'fastify';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

import { SITES, siteOf } from './hosts';

const PAGES = path.join(__dirname, 'page');

/** The page around a phone. */
export const sendPhonePage = (title: string, reply: FastifyReply) =>
  sendPage('phone.html', { title, kind: 'phone' }, reply);

/** The browser build with its control beside it. Without the control, it is at its own address. */
export const sendBrowserControl = ({ host }: FastifyRequest, reply: FastifyReply) => {
  const site = siteOf(host);
  if (site?.app !== 'web') return reply.callNotFound();
  return sendPage('phone.html', { title: site.title, kind: 'browser' }, reply);
};

/**
 * Holds a connection open without sending anything. Its end tells the desk's page that the service
 * has stopped.
 */
export function holdConnection(_request: FastifyRequest, reply: FastifyReply) {
  reply.hijack();
  reply.raw.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' });
  reply.raw.flushHeaders();
}

/** The page for a host name that belongs to no site: it lists the addresses of all of them. */
export function sendAddresses({ port }: FastifyRequest, reply: FastifyReply) {
  const addresses = Object.entries(SITES).map(([name, { title }]) => {
    const address = `${name}.localhost:${port}`;
    return `<li><a href="http://${address}/"><strong>${title}</strong><span>${address}</span></a></li>`;
  });
  return sendPage('addresses.html', { addresses: addresses.join('\n') }, reply);
}

async function sendPage(file: string, parts: Record<string, string>, reply: FastifyReply) {
  const page = await readFile(path.join(PAGES, file), 'utf8');
  return reply
    .type('text/html; charset=utf-8')
    .header('cache-control', 'no-cache')
    .send(page.replaceAll(/\{\{(\w+)\}\}/g, (_, name: string) => parts[name] ?? ''));
}

/** The scripts and styles that the pages load. Each is bundled with all that it imports. */
const PAGE_FILES = ['main.ts', 'browser.ts', 'phone.css', 'desk.css'];

export async function sendPageFile(request: FastifyRequest, reply: FastifyReply) {
  const { file } = request.params as { file: string };
  if (!PAGE_FILES.includes(file)) return reply.callNotFound();
  // Load the bundler only here, so that the service can start without it.
  const { build } = require('esbuild') as typeof Esbuild;
  const { outputFiles } = await build({
    entryPoints: [path.join(PAGES, file)],
    bundle: true,
    format: 'esm',
    target: 'es2022',
    write: false,
  });
  return reply
    .type(`text/${file.endsWith('.css') ? 'css' : 'javascript'}; charset=utf-8`)
    .header('cache-control', 'no-cache')
    .send(outputFiles[0]?.text);
}
