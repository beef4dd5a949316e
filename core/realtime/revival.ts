import type { Socket } from 'socket.io-client';

/** A good moment starts a new attempt to connect only when the last one is older than this. */
const ATTEMPT_MS = 2000;

/**
 * Brings a socket back at a good moment, such as the phone's return to a network: the client itself
 * waits for seconds between two attempts, and never finds out that a connection has died without a word.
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
  // The client only forgets a handshake that hangs. It would hold up the next one to the same address
  // for as long as the system waits for it.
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
    /** Call it after asking the service something: a connection that brings no answer in time is replaced. */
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
