import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { StoreStep } from '../testing/storeSteps';
import { ALL_PAST } from './store';
import type { Change } from './store';

const ride = (id: string, changes: Partial<Change> = {}): Change => ({
  kind: 'ride',
  id,
  document: { id },
  ...changes,
});

const idsOf = (changes: Change[]) => changes.map(({ id }) => id);

function play(steps: StoreStep[]) {
  const folder = mkdtempSync(path.join(tmpdir(), 'kelto-'));
  const file = path.join(__dirname, '../testing/storeSteps.ts');
  const program = ['--import', 'tsx', file, folder, JSON.stringify(steps)];
  try {
    return JSON.parse(String(execFileSync(process.execPath, program, { timeout: 50_000 })));
  } finally {
    rmSync(folder, { recursive: true });
  }
}

test('records in the history aren’t loaded at the start, but stay readable until the history is deleted', () => {
  const rated = { id: 'a', stars: 5 };
  const steps: StoreStep[] = [
    ['write', ['a', 'b', 'c'].map((id) => ride(id))],
    ['write', [ride('a', { pastOf: 'ana' }), ride('b', { pastOf: 'luis' }), ride('sum')]],
    // This change was made just before the record moved to the history, but is written afterwards.
    ['write', [ride('a', { document: rated })]],
    ['load'],
    ['pastOf', 'ana'],
    ['write', [ride('sum', { document: null }), ride('all', { kind: ALL_PAST, document: null })]],
    ['load'],
    ['pastOf', 'ana'],
  ];
  const answers = play(steps);
  expect(idsOf(answers[3])).toEqual(['c', 'sum']);
  expect(answers[4]).toEqual([{ kind: 'ride', id: 'a', document: rated }]);
  expect(idsOf(answers[6])).toEqual(['c']);
  expect(answers[7]).toEqual([]);
}, 60_000);

test('the embedded database works again after a full disk, and has lost nothing', () => {
  const large = { id: 'b', text: randomBytes(40_000).toString('base64') };
  const answers = play([
    ['write', [ride('a')]],
    ['writeOnFullDisk', [ride('b', { document: large })]],
    ['write', [ride('c')]],
    ['load'],
  ]);
  expect(answers[1]).toMatch('pg_wal');
  expect(idsOf(answers[3])).toEqual(['a', 'b', 'c']);
}, 60_000);

test('the embedded database’s folder doesn’t grow with each change of the same record', () => {
  // Without tidying up, the log and the table would each keep all 200 MB.
  expect(play([['writeAgain', 200]])[0]).toBeLessThan(300);
}, 60_000);
