/** `storeSteps.ts FOLDER STEPS`: does them with an embedded database, which the tests' runner can't load. */
import { openStore } from '../store/postgres';
import type { Store } from '../store/store';

export type StoreStep = ['write', Parameters<Store['write']>[0]] | ['pastOf', string] | ['load'];

async function main([folder = '', steps = '[]']: string[]) {
  const store = await openStore({ folder });
  const answers: unknown[] = [];
  for (const [name, subject] of JSON.parse(steps) as StoreStep[]) {
    if (name === 'write') answers.push(await store.write(subject));
    else answers.push(name === 'load' ? await store.load() : await store.pastOf(subject));
  }
  await store.close();
  console.info(JSON.stringify(answers));
}

void main(process.argv.slice(2));
