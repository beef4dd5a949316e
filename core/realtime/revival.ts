import type { Socket } from 'socket.io-client';

/**
 * A good moment starts a new attempt to connect only if the last one is at least this old, or if
 * there was no network until now.
 */
const ATTEMPT_MS = 2000;

/**
 * Reconnects a socket at a good moment, such as when the phone is back on a network. The client
 * itself waits for seconds between two attempts, and takes up to 45 seconds to notice that a
 * connection has died silently.
 */
export function createRevival(socket: Socket, answerMs: number) {
  let triedAt = -Infinity;
  let giveUp: ReturnType<typeof setTimeout> | undefined;

  function lost() {
    clearTimeout(giveUp);
    triedAt = -Infinity;
  }
  socket.on('disconnect', lost);
  socket.on('connect_error', lost);
  socket.io.on('reconnect_attempt', () => {
    triedAt = performance.now();
  });
  socket.onAny(() => clearTimeout(giveUp));
  // The client forgets a handshake that hangs, but doesn't close it. It would delay the next one to
  // the same address until the system gives up on it.
  const dropHandshake = () => void socket.io.engine?.transport?.close();
  socket.io.on('error', dropHandshake);

  function connect({ canWait = false, isReturn = false } = {}): void {
    if (isReturn || (!canWait && performance.now() - triedAt > ATTEMPT_MS)) {
      if (!socket.connected) dropHandshake();
      socket.disconnect();
    }
    if (!socket.active) triedAt = performance.now();
    socket.connect();
  }

  return {
    /** `isReturn`: the network was away until now, so an attempt that is under way is given up. */
    connect,
    /**
     * Call this after asking the service for something. A connection that brings no answer in time
     * is replaced.
     */
    expectAnswer() {
      clearTimeout(giveUp);
      giveUp = setTimeout(connect, answerMs);
    },
    close() {
      clearTimeout(giveUp);
      socket.removeAllListeners();
      socket.offAny();
      socket.io.removeAllListeners('reconnect_attempt');
      if (!socket.connected) dropHandshake();
      socket.disconnect();
    },
  };
}

export type Revival = ReturnType<typeof createRevival>;
