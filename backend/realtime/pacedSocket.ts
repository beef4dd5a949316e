// Of two events that come together the app may see only the last.
const PAUSE_MS = 120;

export type Send = (event: string, payload: object) => void;

export function paced(socket: { emit: Send }): { send: Send; stop: () => void } {
  const waiting: [string, object][] = [];
  let pause: ReturnType<typeof setTimeout> | undefined;

  const sendNext = () => {
    const next = waiting.shift();
    pause = next && setTimeout(sendNext, PAUSE_MS);
    if (next) socket.emit(...next);
  };
  return {
    send(event, payload) {
      waiting.push([event, payload]);
      if (!pause) sendNext();
    },
    stop: () => clearTimeout(pause),
  };
}
