import { rememberAccount } from './account';
import { api } from './client';

const ANSWER_MS = 20_000;

export interface Deed {
  method?: 'POST' | 'PATCH' | 'PUT' | 'DELETE';
  /** Sent once only, also when the session had to be renewed: for money, and for what can't be repeated. */
  once?: boolean;
  /** For what takes longer, such as a photo. */
  timeout?: number;
}

/**
 * Tells the service what the user does. On a line that hangs it gives up, so that the user can go on:
 * whoever calls then reads what became of it. The deed belongs to the account that was signed in: under
 * another one neither its answer nor its failure goes any further.
 */
export async function tell<Answer = unknown>(
  path: string,
  body: object = {},
  { method = 'POST', once = false, timeout = ANSWER_MS }: Deed = {},
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  // A bare DELETE has no body: there are gateways that refuse one.
  const isBare = method === 'DELETE' && Object.keys(body).length === 0;
  const options = { method, body: isBare ? undefined : JSON.stringify(body), timeout };
  try {
    return await api<Answer>(path, options, !once);
  } finally {
    await mustBeSame();
  }
}
