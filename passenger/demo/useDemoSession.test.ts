import type { DemoSession } from '@/domain/rides';

import { runningSession } from './useDemoSession';

const session = { runId: 'r', route: { id: 'ruta' }, expiresAt: 100_001 } as DemoSession;
const reading = { userId: 'ana', answeredAt: 0, now: { here: 14_999, there: 100_000 } };

test('a trial run counts only while it certainly hasn’t ended, and only for its own account', () => {
  const answer = { userId: 'ana', session };
  expect(runningSession(answer, reading)).toBe(session);
  const later = (here: number, there: number) => ({ ...reading, now: { here, there } });
  expect(runningSession(answer, later(15_000, 100_000))).toBeNull();
  expect(runningSession(answer, later(14_999, 100_001))).toBeNull();
  expect(runningSession({ ...answer, userId: 'eva' }, reading)).toBeNull();
  expect(runningSession(answer, { ...reading, userId: undefined })).toBeNull();
  const lost = { ...session, route: { id: '' } } as DemoSession;
  expect(runningSession({ userId: 'ana', session: lost }, reading)).toBeNull();
});
