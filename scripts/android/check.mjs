import { readFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from '../processes.mjs';
import { PERMISSIONS, PROJECT } from './expected.mjs';

const MANIFEST = 'app/src/main/AndroidManifest.xml';
const read = (file) => readFileSync(path.join(ROOT, 'android', file), 'utf8');

/** Compares the generated project with what is expected of it. Resolves to { code, output }. */
export async function checkAndroidProject() {
  const faults = [...permissionFaults(), ...projectFaults()];
  return { code: faults.length > 0 ? 1 : 0, output: faults.map((fault) => `${fault}\n`).join('') };
}

function* permissionFaults() {
  const asked = new Set();
  for (const [element, name] of read(MANIFEST).matchAll(
    /<uses-permission[^>]* android:name="([^"]+)"[^>]*>/g,
  )) {
    if (!element.includes('tools:node="remove"'))
      asked.add(name.replace('android.permission.', ''));
  }
  for (const name of PERMISSIONS) if (!asked.has(name)) yield `${MANIFEST} lacks ${name}.`;
  for (const name of asked) {
    if (!PERMISSIONS.includes(name)) yield `${MANIFEST} asks for ${name}, which nobody expects.`;
  }
}

function* projectFaults() {
  for (const [file, what, proof] of PROJECT) {
    if (!proof.test(read(file))) yield `${file}: expected ${what}.`;
  }
}
