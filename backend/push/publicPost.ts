import { lookup } from 'node:dns';
import { request } from 'node:https';
import { BlockList, isIP } from 'node:net';
import type { LookupFunction } from 'node:net';

const TIMEOUT_MS = 10_000;

const INNER = new BlockList();
for (const [net, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
  ['224.0.0.0', 3],
] as const) {
  INNER.addSubnet(net, bits);
}

/**
 * Resolves a host name for the connection, and refuses names that lead to this machine or its own
 * network. The address that is checked here is the one that is called, so the name can't lead
 * elsewhere a moment later.
 */
const publicLookup: LookupFunction = (hostname, options, callback) => {
  lookup(hostname, { ...options, all: false, family: 4 }, (error, address, family) => {
    const refusal = !error && INNER.check(address) ? new Error(`${hostname} is not public`) : error;
    if (options.all) callback(refusal, [{ address, family }]);
    else callback(refusal, address, family);
  });
};

/** Posts to an https address that somebody else has chosen, and returns the status. */
export function publicPost(
  address: string,
  headers: Record<string, string>,
  body: Buffer,
): Promise<number> {
  const { protocol, hostname } = new URL(address);
  if (protocol !== 'https:' || isIP(hostname.replace(/[[\]]/g, ''))) {
    return Promise.reject(new Error(`${hostname} is not a public https host`));
  }
  return new Promise((resolve, reject) => {
    const call = request(
      address,
      { method: 'POST', headers, lookup: publicLookup, timeout: TIMEOUT_MS },
      (answer) => {
        answer.resume();
        resolve(answer.statusCode ?? 0);
      },
    );
    call.on('timeout', () => call.destroy(new Error('No answer in time')));
    call.on('error', reject);
    call.end(body);
  });
}
