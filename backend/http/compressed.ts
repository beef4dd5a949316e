import type { FastifyReply, FastifyRequest } from 'fastify';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

const pack = promisify(gzip);

/** In bytes. Shorter answers fit into one packet as they are. */
const LEAST_LENGTH = 1024;

const LEVEL = { level: 4 };
/** Answers that are already compressed, since the same one may go to many callers. */
const packed = new WeakMap<Buffer, Promise<Buffer>>();

/**
 * Compresses an answer. Phones ask for routes and vehicles every few seconds, and people pay for
 * each megabyte.
 */
export async function compressed(request: FastifyRequest, reply: FastifyReply, payload: unknown) {
  const isWritten = /json|javascript/.test(String(reply.getHeader('content-type')));
  const isText = typeof payload === 'string' || (payload instanceof Buffer && isWritten);
  if (!isText || payload.length < LEAST_LENGTH) return payload;
  reply.header('vary', 'accept-encoding');
  if (!/\bgzip\b/.test(request.headers['accept-encoding'] ?? '')) return payload;
  reply.header('content-encoding', 'gzip');
  reply.removeHeader('content-length');
  if (typeof payload === 'string') return pack(payload, LEVEL);
  const known = packed.get(payload) ?? pack(payload, LEVEL);
  packed.set(payload, known);
  return known;
}
