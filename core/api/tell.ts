import { rememberAccount } from './account';
import { api } from './client';

const ANSWER_MS = 20_000;

export interface TellOptions {
  method?: 'POST' | 'PATCH' | 'PUT' | 'DELETE';
  /**
   * Never sends the action again, even if the session had to be renewed. For payments, and for
   * anything else that mustn't be repeated.
   */
  once?: boolean;
  /** In milliseconds, for actions that take longer, such as uploading a photo. */
  timeout?: number;
}

/**
 * Sends a user's action to the service. If the connection hangs, it gives up so that the user can
 * go on, and the caller then finds out what became of the action. The action belongs to the account
 * that was signed in: if another one has signed in since, this rejects with `AccountLeft`, whatever
 * the answer was.
 */
export async function tell<Answer = unknown>(
  path: string,
  body: object = {},
  { method = 'POST', once = false, timeout = ANSWER_MS }: TellOptions = {},
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  // Send a DELETE that has no data without a body, since some gateways refuse one.
  const isBare = method === 'DELETE' && Object.keys(body).length === 0;
  const options = { method, body: isBare ? undefined : JSON.stringify(body), timeout };
  try {
    return await api<Answer>(path, options, !once);
  } finally {
    await mustBeSame();
  }
}
