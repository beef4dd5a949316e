import type { FastifyReply, FastifyRequest } from 'fastify';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

import { SITES, siteOf } from './hosts';

const SERVICE = path.resolve(__dirname, '..');
const HOUSE = path.resolve(SERVICE, '..');
const PAGES = path.join(__dirname, 'page');

/** The page around a phone. */
export const sendPhonePage = (title: string, reply: FastifyReply) =>
  sendPage('phone.html', { title, kind: 'phone' }, reply);

/** The browser build beside its control; alone it stands at its own address. */
export const sendBrowserControl = ({ host }: FastifyRequest, reply: FastifyReply) => {
  const site = siteOf(host);
  if (site?.app !== 'web') return reply.callNotFound();
  return sendPage('phone.html', { title: site.title, kind: 'browser' }, reply);
};

const SOCKET_CLIENT = 'node_modules/socket.io/client-dist/socket.io.esm.min.js';

/** The script with which the page of a browser on this machine receives its pushes. */
export const sendSocketClient = async (_request: FastifyRequest, reply: FastifyReply) =>
  reply
    .type('text/javascript; charset=utf-8')
    .send(await readFile(path.join(HOUSE, SOCKET_CLIENT), 'utf8'));

/** A connection that carries nothing: its end tells the desk's page that the service has gone. */
export function holdLine(_request: FastifyRequest, reply: FastifyReply) {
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

// The page's own files, the town's lines that it draws, and the rules that it shares with the app.
const PUBLIC_FILE = /^(desk\/page|town|domain)\/\w+(\.css)?$/;

/** Sends a file of the desk's page. Addresses of scripts have no ending, like the imports that ask for them. */
export async function sendPageFile(request: FastifyRequest, reply: FastifyReply) {
  const name = (request.params as { '*': string })['*'];
  const isStyle = name.endsWith('.css');
  const room = name.startsWith('domain/') ? HOUSE : SERVICE;
  const file = path.join(room, isStyle ? name : `${name}.ts`);
  const source = PUBLIC_FILE.test(name) && (await readFile(file, 'utf8').catch(() => null));
  if (!source) return reply.callNotFound();
  return reply
    .type(`text/${isStyle ? 'css' : 'javascript'}; charset=utf-8`)
    .header('cache-control', 'no-cache')
    .send(isStyle ? source : scriptOf(file, source));
}

/** Compiled scripts, kept until their source changes: strangers may ask for them, too, and compiling is slow. */
const scripts = new Map<string, { source: string; script: string }>();

function scriptOf(file: string, source: string): string {
  const known = scripts.get(file);
  if (known?.source === source) return known.script;
  const script = compile(source);
  scripts.set(file, { source, script });
  return script;
}

function compile(source: string): string {
  // Only a browser at the desk needs the compiler: the service starts without it.
  const { ModuleKind, ScriptTarget, transpileModule } = require('typescript');
  return transpileModule(source, {
    compilerOptions: { module: ModuleKind.ESNext, target: ScriptTarget.ES2022 },
  }).outputText;
}
