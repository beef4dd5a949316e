import { api } from './client';

const ANSWER_MS = 15_000;

/**
 * Loads data that a screen asks for again and again. The time limit is needed because phones never
 * give up on a call, and send only five at a time: when a connection dies without an error, a few
 * hanging calls would block all the others.
 */
export const read = <Answer>(path: string, { retry = true } = {}) =>
  api<Answer>(path, { timeout: ANSWER_MS }, retry);
