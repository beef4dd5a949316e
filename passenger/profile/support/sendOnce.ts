import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';

const AGAIN_MS = 10_000;

/**
 * Sends what was written, and once more when the answer was lost: the service takes the same words within
 * a minute as one message.
 */
export const sendOnce = <Answer>(path: string, body: object) =>
  settled(tell<Answer>(path, body), () => tell<Answer>(path, body, { timeout: AGAIN_MS }));
