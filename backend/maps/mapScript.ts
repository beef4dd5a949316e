import type * as Esbuild from 'esbuild';
import type { FastifyInstance } from 'fastify';
import path from 'node:path';

import { compressed } from '../http/compressed';
import { town } from './town';

const ENTRY = path.join(__dirname, 'script/main.ts');
const LETTERS = path.join(__dirname, 'script/Letters.ts');

let script: Promise<Buffer> | undefined;

/** Serves the script that draws the town, under the same path as a map provider's library. */
export function mapScript(server: FastifyInstance): void {
  server.get('/maps/api/js', { onSend: compressed }, async (_request, reply) => {
    script ??= bundle().catch((error) => {
      // The next page tries again: the machine may have been short of memory for a moment.
      script = undefined;
      throw error;
    });
    return reply
      .type('text/javascript; charset=utf-8')
      .header('cache-control', 'no-cache')
      .send(await script);
  });
}

async function bundle(): Promise<Buffer> {
  // Loaded here, so that the service starts without the bundler. Only browsers that show a map need
  // it.
  const { build } = require('esbuild') as typeof Esbuild;
  const { outputFiles } = await build({
    entryPoints: [ENTRY],
    bundle: true,
    minify: true,
    keepNames: false,
    format: 'iife',
    target: 'es2022',
    write: false,
    define: { TOWN: JSON.stringify(town(), rounded), 'Intl.Segmenter': 'Letters' },
    inject: [LETTERS],
  });
  return Buffer.from(outputFiles[0]?.text ?? '');
}

/** A tenth of a metre is enough for a drawing. */
const rounded = (_key: string, value: unknown) =>
  typeof value === 'number' ? Math.round(value * 1e6) / 1e6 : value;
