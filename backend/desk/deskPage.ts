import type { FastifyReply, FastifyRequest } from 'fastify';
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

const PAGES = path.join(__dirname, 'page');

export async function sendDeskPage(name: 'phone' | 'addresses', reply: FastifyReply) {
  const html = await readFile(path.join(PAGES, `${name}.html`), 'utf8');
  return reply.type('text/html; charset=utf-8').header('cache-control', 'no-cache').send(html);
}

type FileRequest = FastifyRequest<{ Params: { file: string } }>;

/** Styles as they are; a script's name has no ending, as in the import that asks for it. */
export async function sendDeskFile(request: FastifyRequest, reply: FastifyReply) {
  const { file } = (request as FileRequest).params;
  void reply.header('cache-control', 'no-cache');
  if (/^\w+\.css$/.test(file) && existsSync(path.join(PAGES, file))) {
    return reply.type('text/css; charset=utf-8').send(await readFile(path.join(PAGES, file)));
  }
  const source = path.join(PAGES, `${file}.ts`);
  if (!/^\w+$/.test(file) || !existsSync(source)) return reply.callNotFound();
  return reply
    .type('text/javascript; charset=utf-8')
    .send(toScript(await readFile(source, 'utf8')));
}

function toScript(source: string): string {
  // Only a browser at the desk needs the compiler: the service starts without it.
  const ts = require('typescript') as typeof import('typescript');
  const { ESNext } = ts.ModuleKind;
  return ts.transpileModule(source, {
    compilerOptions: { module: ESNext, target: ts.ScriptTarget.ES2022, verbatimModuleSyntax: true },
  }).outputText;
}
