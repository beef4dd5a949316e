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

/** The id of the account to which the token belongs; '' when the token doesn't name one. */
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
