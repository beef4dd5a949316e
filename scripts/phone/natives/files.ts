import { readdirSync } from 'node:fs';
import path from 'node:path';

const ASIDE = /^(__|node_modules|test|local-maven)/;

export function* filesBelow(folder: string, wanted: RegExp): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const name = path.join(folder, entry.name);
    if (entry.isDirectory()) {
      if (!ASIDE.test(entry.name)) yield* filesBelow(name, wanted);
    } else if (wanted.test(entry.name)) yield name;
  }
}
