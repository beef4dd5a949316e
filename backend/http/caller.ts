/**
 * Who a call comes from, for counting. A whole network may stand behind one address; and one line of the
 * newer kind has addresses without end, which begin alike.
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
