import { API_URL } from '@/core/settings';

const MEDIA_ORIGIN = API_URL.replace(/\/api\/v\d+(\/.*)?$/i, '').replace(/\/$/, '');

const AVATAR_FILE = /\/uploads\/avatars\/([^/?#]+\.(?:jpg|jpeg|png|webp))/i;

/** Converts an address from the service to the one that a picture is loaded from; "" for none. */
export function mediaUrl(value: unknown): string {
  const address = String(value ?? '').trim();
  if (!address) return '';
  const origin = address.match(/^https?:\/\/[^/]*/i)?.[0];
  if (origin && origin.toLowerCase() !== MEDIA_ORIGIN.toLowerCase()) return address;

  const avatar = address.match(AVATAR_FILE)?.[1];
  if (avatar) {
    const query = address.match(/\?.*$/)?.[0] ?? '';
    return `${MEDIA_ORIGIN}/api/v1/client/profile/avatar-file/${encodeURIComponent(avatar)}${query}`;
  }
  const fromApi = address.match(/\/api\/v1\/uploads\/.*$/i)?.[0];
  if (fromApi) return MEDIA_ORIGIN + fromApi;
  const fromUploads = address.match(/\/uploads\/.*$/i)?.[0];
  if (fromUploads) return `${MEDIA_ORIGIN}/api/v1${fromUploads}`;
  return address.startsWith('/') ? MEDIA_ORIGIN + address : address;
}
