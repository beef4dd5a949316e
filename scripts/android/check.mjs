import { existsSync, readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from '../processes.mjs';
import { PERMISSIONS, PROJECT } from './expected.mjs';

const MANIFEST = 'app/src/main/AndroidManifest.xml';
const read = (file) => readFileSync(path.join(ROOT, 'android', file), 'utf8');

/** Compares the generated project with what is expected of it. Resolves to { code, output }. */
export async function checkAndroidProject() {
  const faults = [...permissionFaults(), ...projectFaults(), ...patchFaults()];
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

/**
 * Some packages come compiled. A patch changes such a package only if the Android build is told to
 * compile it from its sources, together with the projects that it needs.
 */
function* patchFaults() {
  const settings = JSON.parse(readFileSync(path.join(ROOT, 'package.json'), 'utf8'));
  const built = settings.expo?.autolinking?.android?.buildFromSource ?? [];
  for (const patch of readdirSync(path.join(ROOT, 'patches'))) {
    const name = patch.replace(/\+[^+]+$/, '').replace('+', '/');
    const folder = path.join(ROOT, 'node_modules', name);
    const config = path.join(folder, 'expo-module.config.json');
    if (!existsSync(config) || !JSON.parse(readFileSync(config, 'utf8')).android?.publication) {
      continue;
    }
    const gradle = readFileSync(path.join(folder, 'android/build.gradle'), 'utf8');
    const needed = gradle.matchAll(/^\s*(?:api|implementation) project\(':([^']+)'\)/gm);
    for (const project of [name, ...Array.from(needed, ([, other]) => other)]) {
      if (!built.includes(project)) {
        yield `package.json: expected "${project}" in buildFromSource, for patches/${patch}.`;
      }
    }
  }
}
