import { SERVICE_ORIGIN } from '@/core/settings';
import type { DriverProfile } from '@/driver/home/driverProfile';

/** Whether the picture is on the phone or inside the address itself, not at the service. */
export const isOwnPicture = (address: string) => /^(data:image\/|blob:|file:)/i.test(address);

/** The address to load a driver's photo from, however the service has stored it, or "". */
export function absoluteDriverPhotoUrl(value: unknown): string {
  const address = String(value ?? '')
    .trim()
    .replaceAll('\\', '/');
  if (!address || isOwnPicture(address)) return address;

  // Uploads are always at the service, even if the address names one of its former hosts.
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
