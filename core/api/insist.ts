import { settled } from './settled';
import { tell } from './tell';

const AGAIN_MS = 10_000;

/**
 * Tells the service what the user does, and once more when the answer was lost. Only for what it takes as
 * one when it comes twice: a message (the same words within a minute), a heart, a form.
 */
export const insist = <Answer>(
  path: string,
  body: object = {},
  method: 'POST' | 'PUT' | 'DELETE' = 'POST',
) =>
  settled(tell<Answer>(path, body, { method }), () =>
    tell<Answer>(path, body, { method, timeout: AGAIN_MS }),
  );
