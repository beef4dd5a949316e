import type { FastifyReply, FastifyRequest } from 'fastify';

import { isOwnAddress, isThisMachine } from './thisMachine';

// Proxies add these headers, so a call with one of them may come from anywhere.
const FORWARDED = ['forwarded', 'x-forwarded-for', 'x-forwarded-host', 'x-real-ip', 'via'];

/**
 * Whether a request comes from this machine, and not from another website that is open there. Only
 * such requests may use the developer's calls.
 */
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

// The port is part of the name, since browsers share the cookies of a host between all its ports.
const cookieOf = ({ socket }: FastifyRequest, key: string) =>
  `kelto-desk-${socket.localPort}=${key}`;

/** Lets the page that is sent with this answer use the developer's calls. */
export function giveDeskKey(request: FastifyRequest, reply: FastifyReply, key: string): void {
  void reply.header(
    'set-cookie',
    `${cookieOf(request, key)}; Path=/dev; HttpOnly; SameSite=Strict`,
  );
}

export const hasDeskKey = (request: FastifyRequest, key: string | undefined): boolean =>
  !key || (request.headers.cookie ?? '').split(/; */).includes(cookieOf(request, key));
