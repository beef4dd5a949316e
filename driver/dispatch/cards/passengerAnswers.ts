import { api } from '@/core/api/client';

/** A driver's answers to a passenger aboard. They are sent once only: the journey tells what became of them. */

export type StopChangeDecision = 'ACCEPT' | 'REJECT' | 'COLLECT';

const ANSWER_MS = 20_000;

export function answerStopChange(
  unitId: string,
  requestId: string,
  { id, extraCents }: { id: string; extraCents: number },
  decision: StopChangeDecision,
) {
  const expected = decision === 'COLLECT' ? { expectedExtraCents: extraCents } : {};
  const body = { proposalId: id, decision, ...expected };
  return send(unitId, requestId, 'stop-change', body, ANSWER_MS);
}

/** "CONTINUES": the passenger has not got off after all. */
export const answerStopRequest = (
  unitId: string,
  requestId: string,
  noticeId: string,
  action: 'ACK' | 'CONTINUES',
) => send(unitId, requestId, 'stop-request', { action, noticeId });

function send(unitId: string, requestId: string, what: string, body: object, timeout?: number) {
  const [unit, request] = [unitId, requestId].map(encodeURIComponent);
  const path = `/driver/units/${unit}/ride-requests/${request}/${what}`;
  return api(path, { method: 'POST', body: JSON.stringify(body), timeout }, false);
}
