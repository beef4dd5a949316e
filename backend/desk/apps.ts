import type { FastifyReply, FastifyRequest } from 'fastify';
import { readFile } from 'node:fs/promises';
import path from 'node:path';

export type AppName = 'web' | 'desk';

/** Answers a request with the app of that name: a page, or one of its files. */
export type SendApp = (app: AppName, request: FastifyRequest, reply: FastifyReply) => unknown;

export const BUILT_APPS = path.resolve(__dirname, '../../dist');

/** Serves the built files, or the compressed ones that the build has put beside them. */
export const BUILT_FILES = { root: BUILT_APPS, serve: false, preCompressed: true } as const;

export const readBuiltPage = () => readFile(path.join(BUILT_APPS, 'web/index.html'), 'utf8');

const A_YEAR = '365d';
const HASHED = /[.-][\da-f]{32}[.@]/;

export const sendBuiltApp: SendApp = (app, request, reply) => {
  const pathname = request.url.replace(/[?#].*$/, '');
  const isFile = path.posix.extname(pathname) !== '';
  // A script that asks for data gets a refusal, because it would mistake the page for its answer.
  if (!isFile && request.headers['sec-fetch-dest'] === 'empty') return reply.callNotFound();
  // Every address gets the app's one page, whose script then opens the right screen.
  const file = isFile ? decodeURIComponent(pathname) : '/index.html';
  const isForever = HASHED.test(file);
  if (!isForever) void reply.header('cache-control', 'no-cache');
  return reply.sendFile(file, path.join(BUILT_APPS, app), {
    cacheControl: isForever,
    maxAge: A_YEAR,
    immutable: true,
  });
};
