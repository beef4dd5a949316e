import { request as httpRequest } from 'node:http';
import { WebSocket } from 'ws';

/** The address that the script is built with. It leads to the service of each test. */
export const SERVICE_HOST = 'kelto.example';

export interface HttpRequest {
  url: string;
  method: string;
  headers: [string, string][];
  body: string | Uint8Array | null;
}

/** What became of a request. `status` is null until a response has started. */
export interface RequestRecord {
  url: string;
  method: string;
  body: string;
  status: number | null;
}

/** Gets plain data only, since the script's engine has its own classes. */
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

/** The status of the response that opens a socket. */
export const SOCKET_OPEN = 101;

// The phone's HTTP library sends only this many requests at once. All others have to wait.
const AT_A_TIME = 5;

/** The phone's connection. It reaches only the service, and what `elsewhere` answers. */
export function createNetwork(serviceUrl: string, elsewhere: (url: string) => object | null) {
  const requests: RequestRecord[] = [];
  const waiting: (() => void)[] = [];
  const open = new Set<{ end(): void; hush?(): void }>();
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

  /** Returns a function that cancels the request. */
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
    // Not during the script's own call, which must return the request's number first.
    setImmediate(next);
    return () => over(abort);
  }

  function connect(url: string, protocols: string[], listener: SocketListener) {
    const address = url.replace(`ws://${SERVICE_HOST}`, serviceUrl.replace('http', 'ws'));
    const socket = new WebSocket(isConnected ? address : NOWHERE, protocols);
    const connection = {
      end: () => socket.terminate(),
      hush: () => void socket.removeAllListeners('message'),
    };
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
      // The phone reports a lost connection as a failure, never with a code.
      if (code === LOST) listener.onFailure('Software caused connection abort');
      else listener.onClosed(code, `${reason}`);
    });
    return {
      send: (data: string | Uint8Array) => socket.send(data),
      close: (code: number, reason: string) => socket.close(code, reason),
    };
  }

  /** When the connection is lost, open requests break off and new ones fail. */
  function setConnected(connected: boolean) {
    isConnected = connected;
    if (!connected) for (const connection of open) connection.end();
    tellChange();
  }

  return {
    requests,
    send,
    connect,
    /** From now on, each response ends after its headers. */
    breakOff() {
      breaksOff = true;
    },
    /** Ends all open connections, although the phone stays on its network. */
    drop() {
      for (const connection of open) connection.end();
    },
    /** The open connections die, but nobody says so. */
    hush() {
      for (const connection of open) connection.hush?.();
    },
    isConnected: () => isConnected,
    /** Whether no request is waiting for its answer. */
    isQuiet: () => running + waiting.length === 0,
    setConnected,
    /** Cuts the connection once the service has done this call, before the phone hears of it. */
    cutAfter(path: string) {
      cutsAfter = path;
    },
    onChange(listener: () => void) {
      tellChange = listener;
    },
  };
}

export type Network = ReturnType<typeof createNetwork>;

// Nothing listens at this address.
const NOWHERE = 'ws://127.0.0.1:1';
const LOST = 1006;

const textOf = (body: HttpRequest['body']) => (body ? Buffer.from(body).toString() : '');

const headersOf = (headers: NodeJS.Dict<string | string[]>): [string, string][] =>
  Object.entries(headers).map(([name, value]) => [name, String(value)]);
