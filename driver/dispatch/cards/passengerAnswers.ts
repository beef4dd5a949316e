import { tell } from '@/core/api/tell';
import { unitPath } from '@/driver/journey/unitPath';

/**
 * The driver's answers to a passenger aboard. They are sent only once, and the journey shows
 * whether they worked.
 */

export type StopChangeDecision = 'ACCEPT' | 'REJECT' | 'COLLECT';

export function answerStopChange(
  unitId: string,
  requestId: string,
  { id, extraCents }: { id: string; extraCents: number },
  decision: StopChangeDecision,
) {
  const expected = decision === 'COLLECT' ? { expectedExtraCents: extraCents } : {};
  const body = { proposalId: id, decision, ...expected };
  return send(unitId, requestId, 'stop-change', body);
}

/** "CONTINUES": the passenger has not got off after all. */
export const answerStopRequest = (
  unitId: string,
  requestId: string,
  noticeId: string,
  action: 'ACK' | 'CONTINUES',
) => send(unitId, requestId, 'stop-request', { action, noticeId });

const send = (unitId: string, requestId: string, what: string, body: object) =>
  tell(unitPath(unitId, 'ride-requests', requestId, what), body, { once: true });
