import { api } from '@/core/api/client';

export const unitPath = (unitId: string, ...rest: string[]) =>
  `/driver/units/${[unitId, ...rest].map(encodeURIComponent).join('/')}`;

const ANSWER_MS = 20_000;

interface Deed {
  method?: 'POST' | 'PATCH';
  /** Sent once only, also when the session had to be renewed: for money, and for what can't be repeated. */
  once?: boolean;
}

/**
 * Tells the service what a driver does with the unit. On a line that hangs it gives up, so that the driver
 * can go on: whoever calls then reads what became of it.
 */
export const tell = <Answer = unknown>(
  path: string,
  body: object = {},
  { method = 'POST', once = false }: Deed = {},
) => api<Answer>(path, { method, body: JSON.stringify(body), timeout: ANSWER_MS }, !once);
