import { request as httpRequest } from 'node:http';
import { WebSocket } from 'ws';

/** The address that the script is built with; behind it stands the service of each road. */
export const SERVICE_HOST = 'kelto.example';

export interface HttpRequest {
  url: string;
  method: string;
  headers: [string, string][];
  body: string | Uint8Array | null;
}

/** What became of a request; `status` is null until an answer has begun. */
export interface RequestRecord {
  url: string;
  method: string;
  body: string;
  status: number | null;
}

/** Takes plain data only, since the script's engine has classes of its own. */
export interface HttpListener {
  onHead(status: number, headers: [string, string][]): void;
  onBody(bytes: Uint8Array): void;
  onFailure(message: string): void;
}

export interface SocketListener {
  onOpen(protocol: string): void;
  onMessage(data: string | Uint8Array): void;
  onClosed(code: number, reason: string): void;
  onFailure(message: string): void;
}

/** The status that answers a socket's first request. */
export const SOCKET_OPEN = 101;

// The phone's HTTP library sends no more requests at once. Further ones wait, however long the others take.
const AT_A_TIME = 5;

/** The phone's connection. Only the service can be reached, and what `elsewhere` answers in JSON. */
export function createNetwork(serviceUrl: string, elsewhere: (url: string) => object | null) {
  const requests: RequestRecord[] = [];
  const waiting: (() => void)[] = [];
  const open = new Set<{ end(): void }>();
  let isConnected = true;
  let tellChange = () => {};
  let breaksOff = false;
  let cutsAfter: string | null = null;
  let running = 0;

  function next() {
    while (running < AT_A_TIME && waiting.length > 0) {
      running += 1;
      waiting.shift()?.();
    }
  }

  /** Returns what ends the request. */
  function send({ url, method, headers, body }: HttpRequest, listener: HttpListener): () => void {
    const record: RequestRecord = { url, method, body: textOf(body), status: null };
    requests.push(record);
    let isOver = false;
    let abort = () => {};
    const over = (tell: () => void) => {
      if (isOver) return;
      isOver = true;
      if (waiting.includes(start)) waiting.splice(waiting.indexOf(start), 1);
      else running -= 1;
      tell();
      next();
    };
    const fail = (message: string) => over(() => listener.onFailure(message));

    function start() {
      if (!isConnected) return fail(`Failed to connect to ${new URL(url).host}`);
      if (new URL(url).hostname !== SERVICE_HOST) return answerFromElsewhere();
      const call = httpRequest(
        url.replace(/^https?:\/\/[^/]+/, serviceUrl),
        { method, headers: Object.fromEntries(headers), agent: false },
        (answer) => {
          record.status = answer.statusCode ?? 0;
          if (cutsAfter && url.endsWith(cutsAfter)) {
            cutsAfter = null;
            setConnected(false);
            return fail('Software caused connection abort');
          }
          listener.onHead(record.status, headersOf(answer.headers));
          if (breaksOff) answer.destroy(new Error('unexpected end of stream'));
          const parts: Uint8Array[] = [];
          answer.on('data', (part: Uint8Array) => parts.push(part));
          answer.on('error', ({ message }) => fail(message));
          answer.on('end', () => over(() => listener.onBody(Buffer.concat(parts))));
        },
      );
      call.on('error', ({ message }) => fail(message));
      abort = () => call.destroy();
      const connection = { end: abort };
      open.add(connection);
      call.on('close', () => open.delete(connection));
      call.end(body ?? undefined);
    }

    function answerFromElsewhere() {
      const answer = elsewhere(url);
      if (!answer) return fail(`Unable to resolve host "${new URL(url).host}"`);
      record.status = 200;
      listener.onHead(200, [['content-type', 'application/json']]);
      over(() => listener.onBody(Buffer.from(JSON.stringify(answer))));
    }

    waiting.push(start);
    // Not within the script's own call, which must first learn the request's number.
    setImmediate(next);
    return () => over(abort);
  }

  function connect(url: string, protocols: string[], listener: SocketListener) {
    const address = url.replace(`ws://${SERVICE_HOST}`, serviceUrl.replace('http', 'ws'));
    const socket = new WebSocket(isConnected ? address : NOWHERE, protocols);
    const connection = { end: () => socket.terminate() };
    const record: RequestRecord = { url, method: 'GET', body: '', status: null };
    requests.push(record);
    open.add(connection);
    socket.on('open', () => {
      record.status = SOCKET_OPEN;
      listener.onOpen(socket.protocol);
    });
    socket.on('message', (data: Uint8Array, isBinary: boolean) =>
      listener.onMessage(isBinary ? data : `${data}`),
    );
    socket.on('error', ({ message }) => listener.onFailure(message));
    socket.on('close', (code, reason) => {
      open.delete(connection);
      // The phone tells a lost connection as a failure, and never by a number.
      if (code === LOST) listener.onFailure('Software caused connection abort');
      else listener.onClosed(code, `${reason}`);
    });
    return {
      send: (data: string | Uint8Array) => socket.send(data),
      close: (code: number, reason: string) => socket.close(code, reason),
    };
  }

  /** Without a connection open requests break off, and new ones fail. */
  function setConnected(connected: boolean) {
    isConnected = connected;
    if (!connected) for (const connection of open) connection.end();
    tellChange();
  }

  return {
    requests,
    send,
    connect,
    /** From now on each answer ends after its head. */
    breakOff() {
      breaksOff = true;
    },
    isConnected: () => isConnected,
    /** Whether no request is waiting for its answer. */
    isQuiet: () => running + waiting.length === 0,
    setConnected,
    /** The line is cut once the service has done this call, and before the phone hears of it. */
    cutAfter(path: string) {
      cutsAfter = path;
    },
    onChange(listener: () => void) {
      tellChange = listener;
    },
  };
}

export type Network = ReturnType<typeof createNetwork>;

// Nothing listens there.
const NOWHERE = 'ws://127.0.0.1:1';
const LOST = 1006;

const textOf = (body: HttpRequest['body']) => (body ? Buffer.from(body).toString() : '');

const headersOf = (headers: NodeJS.Dict<string | string[]>): [string, string][] =>
  Object.entries(headers).map(([name, value]) => [name, String(value)]);
