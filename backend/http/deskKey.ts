import type { FastifyReply, FastifyRequest } from 'fastify';

import { isOwnAddress, isThisMachine } from './thisMachine';

// Proxies add these headers: whoever sent such a call isn't at this machine.
const FORWARDED = ['forwarded', 'x-forwarded-for', 'x-forwarded-host', 'x-real-ip', 'via'];

/** Whether a call comes from a page of this service on this machine: no other open page may pull a lever. */
export function isFromDesk({ ip, host, headers, socket }: FastifyRequest): boolean {
  const isOwn = (address: string) => isOwnAddress(address, socket.localPort);
  const { origin } = headers;
  return (
    isThisMachine(ip) &&
    !FORWARDED.some((name) => headers[name] !== undefined) &&
    isOwn(`http://${host}`) &&
    (!origin || isOwn(origin))
  );
}

// Browsers keep one cookie for all ports of a name.
const cookieOf = ({ socket }: FastifyRequest, key: string) =>
  `kelto-desk-${socket.localPort}=${key}`;

/** The page that is sent with this may pull the levers. */
export function giveDeskKey(request: FastifyRequest, reply: FastifyReply, key: string): void {
  void reply.header(
    'set-cookie',
    `${cookieOf(request, key)}; Path=/dev; HttpOnly; SameSite=Strict`,
  );
}

export const hasDeskKey = (request: FastifyRequest, key: string | undefined): boolean =>
  !key || (request.headers.cookie ?? '').split(/; */).includes(cookieOf(request, key));
