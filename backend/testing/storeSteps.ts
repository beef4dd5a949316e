/**
 * `storeSteps.ts FOLDER STEPS`: runs the steps with an embedded database, which the test runner
 * can't load.
 */
import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';

import { openStore } from '../store/postgres';
import type { Store } from '../store/store';

export type StoreStep =
  | ['write', Parameters<Store['write']>[0]]
  | ['writeOnFullDisk', Parameters<Store['write']>[0]]
  | ['writeAgain', number]
  | ['pastOf', string]
  | ['load'];

async function main([folder = '', steps = '[]']: string[]) {
  const store = await openStore({ folder });
  const answers: unknown[] = [];
  for (const [name, subject] of JSON.parse(steps) as StoreStep[]) {
    if (name === 'write') answers.push(await store.write(subject));
    else if (name === 'writeOnFullDisk') answers.push(await failToWrite(store, subject));
    else if (name === 'writeAgain') answers.push(await writeAgain(store, folder, subject));
    else answers.push(name === 'load' ? await store.load() : await store.pastOf(subject));
  }
  await store.close();
  console.info(JSON.stringify(answers));
  // Like the service, don't wait until a busy disk has written everything.
  process.exit();
}

/** Changes a record of a megabyte this many times, and returns the megabytes on the disk. */
async function writeAgain(store: Store, folder: string, times: number): Promise<number> {
  for (let count = 0; count < times; count += 1) {
    const text = randomBytes(750_000).toString('base64');
    await store.write([{ kind: 'ride', id: 'a', document: { id: 'a', text } }]);
  }
  const files = fs.readdirSync(folder, { recursive: true }).map((file) => `${folder}/${file}`);
  return files.reduce((sum, file) => sum + fs.statSync(file).size, 0) / 1e6;
}

/** Writes until the database's own log finds no more space, and returns the error message. */
async function failToWrite(store: Store, changes: Parameters<Store['write']>[0]): Promise<string> {
  const { openSync } = fs;
  const replace = (open: typeof openSync) => {
    fs.openSync = open;
    syncBuiltinESMExports();
  };
  replace((file, ...how) => {
    if (!String(file).includes('xlogtemp')) return openSync(file, ...how);
    throw Object.assign(new Error('No space left'), { code: 'ENOSPC' });
  });
  try {
    for (;;) await store.write(changes);
  } catch (error) {
    return (error as Error).message;
  } finally {
    replace(openSync);
  }
}

void main(process.argv.slice(2));
