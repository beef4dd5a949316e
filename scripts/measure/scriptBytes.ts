import { readFileSync } from 'node:fs';
import path from 'node:path';
import { gzipSync } from 'node:zlib';

import { BUILT_APPS } from '@/backend/desk/apps';

const sizes = new Map<string, number>();

/** How many bytes these scripts of a built app take to transfer, compressed. */
export function scriptBytes(app: string, scripts: string[]): number {
  const sizeOf = (script: string) => {
    const file = path.join(BUILT_APPS, app, decodeURIComponent(script));
    const size = sizes.get(file) ?? gzipSync(readFileSync(file)).length;
    sizes.set(file, size);
    return size;
  };
  return scripts.reduce((sum, script) => sum + sizeOf(script), 0);
}
