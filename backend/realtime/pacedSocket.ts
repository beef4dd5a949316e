// If two events arrive together, the app may only notice the last one.
const PAUSE_MS = 120;

export type Send = (event: string, payload: object) => void;

export function paced(socket: { emit: Send }): { send: Send; stop: () => void } {
  /**
   * The waiting events, by subject. A newer one replaces the older one, so that vehicles don't lag
   * behind on the map.
   */
  const waiting = new Map<string, [event: string, payload: object]>();
  let pause: ReturnType<typeof setTimeout> | undefined;

  const sendNext = () => {
    const [next] = waiting;
    pause = next && setTimeout(sendNext, PAUSE_MS);
    if (!next) return;
    const [subject, news] = next;
    waiting.delete(subject);
    socket.emit(...news);
  };
  return {
    send(event, payload) {
      waiting.set(subjectOf(event, payload), [event, payload]);
      if (!pause) sendNext();
    },
    stop: () => clearTimeout(pause),
  };
}

function subjectOf(event: string, payload: object): string {
  const { id, requestId, unitId } = payload as Record<string, unknown>;
  return [event, id, requestId, unitId].join();
}
