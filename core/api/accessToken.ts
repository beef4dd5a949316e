import { serviceNow } from './serviceTime';

/**
 * Whether the token ends within the margin. A token that doesn't tell its end is used as it is: the
 * service will say when it no longer likes it.
 */
export function tokenNeedsRefresh(token: string | null, marginSeconds = 30): boolean {
  if (!token) return true;
  const expiry = expirySeconds(token);
  return expiry > 0 && expiry * 1000 <= serviceNow() + marginSeconds * 1000;
}

function expirySeconds(token: string): number {
  try {
    const payload = (token.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/');
    const padded = payload.padEnd(Math.ceil(payload.length / 4) * 4, '=');
    return Number(JSON.parse(atob(padded)).exp) || 0;
  } catch {
    return 0;
  }
}
