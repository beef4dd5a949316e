import cors from '@fastify/cors';
import fastify from 'fastify';
import type {
  FastifyBaseLogger,
  FastifyError,
  FastifyInstance,
  FastifyReply,
  FastifyRequest,
  RawServerDefault,
} from 'fastify';
import type { IncomingMessage, ServerResponse } from 'node:http';

import type { Clock } from '../clock';
import { Refusal } from '../refusal';
import { callerOf } from './caller';
import { compileSchema } from './schemas';
import type { SchemaTypes } from './schemas';

export type Api = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  SchemaTypes
>;

declare module 'fastify' {
  interface FastifyRequest {
    /**
     * The origin under which the caller reaches this service. The addresses of pictures begin with
     * it.
     */
    origin: string;
    /** The key under which this caller's requests are counted (`callerOf`). */
    caller: string;
  }
}

/** In bytes. Kept small, because no other call is served while the service parses a body. */
export const BODY_LIMIT = 64 * 1024;
/**
 * How many values a body may have: as many as fit into a short one. Longer bodies consist of a few
 * long texts, such as photos. It would take seconds to parse one that is full of small values.
 */
const MOST_VALUES = BODY_LIMIT;
/** For calls with photos. A driver's application sends seven of them as text in one body. */
export const PHOTOS_LIMIT = 8 * 1024 * 1024;

/**
 * The time limit for receiving a call. A phone that loses its network in the middle of a photo
 * leaves the connection open. The app itself gives up after five minutes.
 */
const SLOWEST_CALL_MS = 6 * 60_000;

const TOO_LARGE = 'El archivo es demasiado grande.';
const UNREADABLE = 'No pudimos leer la solicitud. Inténtalo nuevamente.';
const BROKEN = 'Algo falló de nuestro lado. Inténtalo nuevamente en unos segundos.';

/** A handler returns this to answer 200 without a body, which the app reads as "there is none". */
export const NOTHING = Symbol('nothing');

export function createServer(clock: Clock, publicOrigin?: string): Api {
  const server = fastify({
    // A proxy in the same network is trusted to name the caller.
    trustProxy: publicOrigin ? ['loopback', 'linklocal', 'uniquelocal'] : false,
    bodyLimit: BODY_LIMIT,
    requestTimeout: SLOWEST_CALL_MS,
    // Lets the service stop while apps still hold connections open.
    forceCloseConnections: true,
    frameworkErrors: answerFailure,
    routerOptions: { ignoreTrailingSlash: true, maxParamLength: 500 },
  }).withTypeProvider<SchemaTypes>();

  server.setValidatorCompiler(compileSchema);
  server.decorateRequest('origin', {
    getter(this: FastifyRequest) {
      return publicOrigin ?? `${this.protocol}://${this.host}`;
    },
  });
  server.decorateRequest('caller', {
    getter(this: FastifyRequest) {
      return callerOf(this.ip);
    },
  });
  // The app calculates ages and expiry times with this header. The service's clock may differ from
  // the machine's.
  const date = { second: NaN, text: '' };
  server.addHook('onSend', async (_, reply) => {
    const second = Math.floor(clock.now() / 1000);
    if (second !== date.second) {
      Object.assign(date, { second, text: new Date(second * 1000).toUTCString() });
    }
    reply.header('date', date.text);
  });
  acceptEmptyBodies(server);
  server.setErrorHandler(answerFailure);
  server.setNotFoundHandler(unknownPath);
  return server;
}

/** The text around the data of every answer, for calls that write their JSON themselves. */
export const ENVELOPE = { begin: '{"ok":true,"data":', end: '}' };

/** Sends JSON that is already written, including the text around its data. */
export function writtenAnswer(reply: FastifyReply, json: Buffer): Buffer {
  void reply.type('application/json; charset=utf-8');
  return json;
}

/**
 * Settings for all calls of the app: `{ ok, data }` is written around their answers, and pages of
 * any origin may send them.
 */
export async function prepareApi(api: Api): Promise<void> {
  await api.register(cors, {
    origin: '*',
    methods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE'],
    allowedHeaders: ['authorization', 'content-type', 'cache-control', 'accept'],
    exposedHeaders: ['date', 'retry-after'],
    strictPreflight: false,
    maxAge: 600,
  });
  api.setReplySerializer((data) =>
    (data as unknown) === NOTHING ? '' : JSON.stringify({ ok: true, data }),
  );
}

export function unknownPath(): never {
  throw new Refusal(404, 'Esta función no está disponible.');
}

// The app sends the content type JSON with every call, even without a body.
function acceptEmptyBodies(server: Api): void {
  const parse = server.getDefaultJsonParser('error', 'error');
  server.removeContentTypeParser('application/json');
  server.addContentTypeParser(
    'application/json',
    { parseAs: 'string' },
    (request, body: string, done) => {
      if (!body) done(null, {});
      else if (hasTooManyValues(body)) done(new Refusal(413, TOO_LARGE));
      else parse(request, body, done);
    },
  );
}

/** Each value but the first comes after one of these characters, which photos don't contain. */
const hasTooManyValues = (body: string): boolean =>
  body.length > MOST_VALUES && body.split(/[[{,]/, MOST_VALUES + 1).length > MOST_VALUES;

function answerFailure(error: FastifyError | Refusal, _: FastifyRequest, reply: FastifyReply) {
  const refusal = error instanceof Refusal ? error : refusalFor(error);
  // Log only faults of the service. A `Refusal` is intended, and a status below 500 means that the
  // call itself was invalid. (`compileSchema` logs which field of a body was.)
  if (refusal !== error && refusal.status >= 500) console.error(error);
  const { status, message, reason } = refusal;
  return reply
    .code(status)
    .type('application/json; charset=utf-8')
    .send(JSON.stringify({ ok: false, message, code: reason }));
}

function refusalFor({ statusCode = 500 }: FastifyError): Refusal {
  if (statusCode === 413) return new Refusal(413, TOO_LARGE);
  if (statusCode < 500) return new Refusal(400, UNREADABLE);
  return new Refusal(500, BROKEN);
}
