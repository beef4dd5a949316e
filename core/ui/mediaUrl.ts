import { SERVICE_ORIGIN } from '@/core/settings';

const AVATAR_FILE = /\/uploads\/avatars\/([^/?#]+\.(?:jpg|jpeg|png|webp))/i;

/** Converts an address from the service to the one that a picture is loaded from; "" for none. */
export function mediaUrl(value: unknown): string {
  const address = String(value ?? '').trim();
  if (!address) return '';
  const origin = address.match(/^https?:\/\/[^/]*/i)?.[0];
  if (origin && origin.toLowerCase() !== SERVICE_ORIGIN.toLowerCase()) return address;

  const avatar = address.match(AVATAR_FILE)?.[1];
  if (avatar) {
    const query = address.match(/\?.*$/)?.[0] ?? '';
    return `${SERVICE_ORIGIN}/api/v1/client/profile/avatar-file/${encodeURIComponent(avatar)}${query}`;
  }
  const fromApi = address.match(/\/api\/v1\/uploads\/.*$/i)?.[0];
  if (fromApi) return SERVICE_ORIGIN + fromApi;
  const fromUploads = address.match(/\/uploads\/.*$/i)?.[0];
  if (fromUploads) return `${SERVICE_ORIGIN}/api/v1${fromUploads}`;
  return address.startsWith('/') ? SERVICE_ORIGIN + address : address;
}
