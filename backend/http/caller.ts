/**
 * The key under which a caller's requests are counted. With IPv4, a whole network may share one
 * address. With IPv6, a single internet connection has countless addresses that begin alike, so
 * only that beginning is used.
 */
export function callerOf(ip: string): string {
  const address = ip.replace(/^::ffff:(?=\d+\.)/, '');
  if (!address.includes(':')) return address;
  const [head = '', tail = ''] = address.split('::');
  const groups = (text: string) => (text ? text.split(':') : []);
  const missing = Math.max(0, 8 - groups(head).length - groups(tail).length);
  const all = [...groups(head), ...Array<string>(missing).fill('0'), ...groups(tail)];
  return all.slice(0, 4).join(':');
}
