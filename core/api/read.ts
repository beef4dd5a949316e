import { api } from './client';

const ANSWER_MS = 15_000;

/**
 * For what a screen asks again and again. A phone gives up no call by itself and runs five at a time:
 * after the line has died without a word, a few lost questions would hold up all that follows them.
 */
export const read = <Answer>(path: string, { retry = true } = {}) =>
  api<Answer>(path, { timeout: ANSWER_MS }, retry);
