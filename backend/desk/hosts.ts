import type { AppName } from './apps';

/** The host names under which this machine's browsers reach the service, and what opens there. */
export const SITES: Record<string, { app: AppName; title: string }> = {
  passenger: { app: 'desk', title: 'Teléfono de la pasajera' },
  driver: { app: 'desk', title: 'Teléfono del conductor' },
  web: { app: 'web', title: 'La app en el navegador' },
};

export function siteOf(host: string) {
  const name = /^([a-z]+)\.localhost(:\d+)?$/.exec(host)?.[1] ?? '';
  return Object.hasOwn(SITES, name) ? SITES[name] : undefined;
}
