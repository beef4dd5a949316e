import { SERVICE_ORIGIN } from '@/core/settings';
import type { DriverProfile } from '@/driver/home/driverProfile';

/**
 * Whether a picture is on the phone or written out in the address itself: then the service isn't asked for
 * it.
 */
export const isOwnPicture = (address: string) => /^(data:image\/|blob:|file:)/i.test(address);

/** The address to load a driver's photo from, however the service has stored it; "" for none. */
export function absoluteDriverPhotoUrl(value: unknown): string {
  const address = String(value ?? '')
    .trim()
    .replaceAll('\\', '/');
  if (!address || isOwnPicture(address)) return address;

  // Uploads are the service's own, also when the address names a host that it has left.
  const fromApi = /\/api\/v1\/uploads\/.*$/is.exec(address)?.[0];
  if (fromApi) return SERVICE_ORIGIN + fromApi;
  const fromUploads = /\/uploads\/.*$/is.exec(address)?.[0];
  if (fromUploads) return `${SERVICE_ORIGIN}/api/v1${fromUploads}`;

  if (address.startsWith('//')) return `https:${address}`;
  if (/^https?:\/\//i.test(address)) return address;
  return address.startsWith('/') ? SERVICE_ORIGIN + address : `${SERVICE_ORIGIN}/${address}`;
}

export function driverPhotoUrl(driver: DriverProfile | null | undefined): string {
  const { avatarUrl, profilePhotoUrl, profilePhoto, photoUrl, user } = driver ?? {};
  return absoluteDriverPhotoUrl(
    avatarUrl ||
      profilePhotoUrl ||
      profilePhoto ||
      photoUrl ||
      user?.avatarUrl ||
      user?.profilePhotoUrl ||
      user?.photoUrl,
  );
}
