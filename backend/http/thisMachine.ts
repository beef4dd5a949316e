const LOOPBACK = /^(::1|(::ffff:)?127(\.\d{1,3}){3})$/;
const LOCAL_NAME = /^((.+\.)?localhost|127(\.\d{1,3}){3}|\[::1\])$/;

export const isThisMachine = (address: string | undefined) => LOOPBACK.test(address ?? '');

/** Whether a page's address belongs to this service, under one of its names on this machine. */
export function isOwnAddress(address: string, port: number | undefined): boolean {
  if (!URL.canParse(address)) return false;
  const url = new URL(address);
  return LOCAL_NAME.test(url.hostname) && Number(url.port || 80) === port;
}
