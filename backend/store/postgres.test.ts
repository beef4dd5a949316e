import { execFileSync } from 'node:child_process';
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

test('what rests is left out of the next start, and stays its person’s past until all is forgotten', () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'kelto-'));
  const rated = { id: 'a', stars: 5 };
  const steps: StoreStep[] = [
    ['write', ['a', 'b', 'c'].map((id) => ride(id))],
    ['write', [ride('a', { pastOf: 'ana' }), ride('b', { pastOf: 'luis' }), ride('sum')]],
    // Changed a moment before it went to rest, and written after it.
    ['write', [ride('a', { document: rated })]],
    ['load'],
    ['pastOf', 'ana'],
    ['write', [ride('sum', { document: null }), ride('all', { kind: ALL_PAST, document: null })]],
    ['load'],
    ['pastOf', 'ana'],
  ];
  const file = path.join(__dirname, '../testing/storeSteps.ts');
  const output = execFileSync(process.execPath, [
    '--import',
    'tsx',
    file,
    folder,
    JSON.stringify(steps),
  ]);
  const idsOf = (changes: Change[]) => changes.map(({ id }) => id);
  const answers = JSON.parse(String(output));
  expect(idsOf(answers[3])).toEqual(['c', 'sum']);
  expect(answers[4]).toEqual([{ kind: 'ride', id: 'a', document: rated }]);
  expect(idsOf(answers[6])).toEqual(['c']);
  expect(answers[7]).toEqual([]);
  rmSync(folder, { recursive: true });
}, 60_000);
