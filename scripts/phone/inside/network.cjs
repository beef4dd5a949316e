/** React Native's network modules: requests, sockets, and the binary data of both. */

const { emit } = require('./engine');
const { bytesOf, base64Of, textOf, later, cancel, network, uuid } = outer;

/** Binary data stays on the native side. The script only knows its ids. */
const blobs = new Map();

function keep(bytes) {
  const blobId = uuid();
  blobs.set(blobId, bytes);
  return { blobId, offset: 0, size: bytes.length };
}

function bytesBehind({ blobId, offset, size }) {
  const bytes = blobs.get(blobId);
  if (!bytes) throw new Error('The specified blob is invalid');
  return bytes.subarray(offset, offset + size);
}

const partBytes = ({ type, data }) => (type === 'blob' ? bytesBehind(data) : bytesOf(data));

/**
 * Reads the body of a request in every format that the script uses. Forms and files aren't
 * supported yet.
 */
function bodyOf({ string, base64, blob, formData, uri }) {
  if (formData || uri) throw new Error('This phone sends no forms and no files yet.');
  if (blob) return bytesBehind(blob);
  return base64 ? bytesOf(base64, 'base64') : (string ?? null);
}

const inForm = {
  blob: keep,
  base64: base64Of,
  text: textOf,
};

const requests = new Map();

exports.Networking = {
  sendRequest(method, url, id, headers, data, form, _progress, timeout) {
    // The system's own limit also counts in the background.
    const limit = timeout && later(() => requests.get(id)?.('timeout'), timeout);
    const complete = (failure) => {
      cancel(limit);
      requests.delete(id);
      emit('didCompleteNetworkResponse', [id, failure]);
    };
    const hasBody = !/^(get|head)$/i.test(method);
    const body = hasBody ? bodyOf(data) : null;
    if (body && !headers.some(([name]) => /^content-type$/i.test(name))) {
      later(() => complete('Payload is set but no content-type header specified'));
      return;
    }
    const abort = network.send(
      { method, url, headers, body },
      {
        onHead(status, answered) {
          emit('didReceiveNetworkResponse', [id, status, Object.fromEntries(answered), url]);
        },
        onBody(bytes) {
          emit('didReceiveNetworkData', [id, inForm[form](bytes)]);
          complete(null);
        },
        onFailure: complete,
      },
    );
    requests.set(id, (failure) => {
      abort();
      if (failure) complete(failure);
    });
  },
  abortRequest(id) {
    requests.get(id)?.();
    requests.delete(id);
  },
};

exports.BlobModule = {
  BLOB_URI_SCHEME: null,
  BLOB_URI_HOST: null,
  createFromParts(parts, blobId) {
    const bytes = parts.flatMap((part) => [...partBytes(part)]);
    blobs.set(blobId, Uint8Array.from(bytes));
  },
  sendOverSocket: (blob, id) => sockets.get(id)?.send(bytesBehind(blob)),
  addWebSocketHandler: (id) => void wantBlobs.add(id),
  removeWebSocketHandler: (id) => void wantBlobs.delete(id),
  release: (blobId) => void blobs.delete(blobId),
};

exports.FileReaderModule = {
  readAsText: async (blob) => textOf(bytesBehind(blob)),
  readAsDataURL: async (blob) =>
    `data:${blob.type || 'application/octet-stream'};base64,${base64Of(bytesBehind(blob))}`,
};

const sockets = new Map();
const wantBlobs = new Set();

function messageOf(id, data) {
  if (typeof data === 'string') return { id, type: 'text', data };
  if (wantBlobs.has(id)) return { id, type: 'blob', data: keep(data) };
  return { id, type: 'binary', data: base64Of(data) };
}

exports.WebSocketModule = {
  connect(url, protocols, _options, id) {
    const socket = network.connect(url, protocols ?? [], {
      onOpen(protocol) {
        sockets.set(id, socket);
        emit('websocketOpen', { id, protocol });
      },
      onMessage: (data) => emit('websocketMessage', messageOf(id, data)),
      onClosed: (code, reason) => emit('websocketClosed', { id, code, reason }),
      onFailure: (message) => emit('websocketFailed', { id, message }),
    });
  },
  send: (text, id) => sockets.get(id)?.send(text),
  sendBinary: (text, id) => sockets.get(id)?.send(bytesOf(text, 'base64')),
  close(code, reason, id) {
    sockets.get(id)?.close(code, reason ?? '');
    sockets.delete(id);
    wantBlobs.delete(id);
  },
};
