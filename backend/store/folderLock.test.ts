import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

/** No process has an id this high. */
const NOBODY = 2 ** 30;

test('after a crash, only one of three services that start together locks a folder', async () => {
  const folders = Array.from({ length: 20 }, () => mkdtempSync(path.join(tmpdir(), 'kelto-')));
  for (const folder of folders) writeFileSync(path.join(folder, 'in-use'), String(NOBODY));
  const file = path.join(__dirname, '../testing/lockTogether.ts');
  const services = [1, 2, 3].map(() => fork(file, { execArgv: ['--import', 'tsx'] }));
  try {
    await Promise.all(services.map((service) => once(service, 'message')));
    const start = Date.now() + 100;
    const times = folders.map((folder, index) => [folder, start + index * 5]);
    const answers = services.map((service) => once(service, 'message'));
    for (const service of services) service.send(times);
    expect((await Promise.all(answers)).flat(2).toSorted()).toEqual(folders.toSorted());
  } finally {
    for (const service of services) service.kill();
    for (const folder of folders) rmSync(folder, { recursive: true });
  }
}, 60_000);
