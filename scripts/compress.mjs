import { readdirSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const COMPRESSIBLE = /\.(js|css|html|json|svg|ttf|ico)$/;
/** A smaller file fits into one packet anyway. */
const LEAST_BYTES = 1024;

const gzipped = promisify(gzip);
const brotlied = promisify(brotliCompress);

/**
 * Adds two compressed copies of each file of a built site, with gzip and with Brotli. Browsers ask
 * for Brotli only on a secure connection.
 */
export async function compressSite(folder) {
  const files = readdirSync(folder, { recursive: true }).filter((name) => COMPRESSIBLE.test(name));
  await Promise.all(
    files.map(async (name) => {
      const file = path.join(folder, name);
      const content = await readFile(file);
      if (content.length < LEAST_BYTES) return;
      const params = {
        // The best quality takes ten times as long, and saves only another 5 %.
        [constants.BROTLI_PARAM_QUALITY]: 9,
        [constants.BROTLI_PARAM_SIZE_HINT]: content.length,
      };
      await Promise.all([
        gzipped(content, { level: 9 }).then((bytes) => writeFile(`${file}.gz`, bytes)),
        brotlied(content, { params }).then((bytes) => writeFile(`${file}.br`, bytes)),
      ]);
    }),
  );
}
