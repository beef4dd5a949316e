import { serviceNow } from './serviceTime';

/**
 * Whether the token is missing, or expires within the margin. A token without an expiry time counts
 * as valid: the service refuses it if it isn't.
 */
export function tokenNeedsRefresh(token: string | null, marginSeconds = 30): boolean {
  if (!token) return true;
  const expiry = expirySeconds(token);
  return expiry > 0 && expiry * 1000 <= serviceNow() + marginSeconds * 1000;
}

/** The id of the account that the token belongs to, or '' if the token doesn't name one. */
export const accountOf = (token: string | null): string => String(claimsOf(token).sub ?? '');

const expirySeconds = (token: string) => Number(claimsOf(token).exp) || 0;

function claimsOf(token: string | null): { exp?: unknown; sub?: unknown } {
  try {
    const payload = (token?.split('.')[1] ?? '').replace(/-/g, '+').replace(/_/g, '/');
    const padded = payload.padEnd(Math.ceil(payload.length / 4) * 4, '=');
    return JSON.parse(atob(padded)) ?? {};
  } catch {
    return {};
  }
}
