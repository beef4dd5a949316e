interface Alarm {
  at: number;
  ring: () => void;
  handle: NodeJS.Timeout;
}

/** The phone's time. It runs by itself, and may be moved ahead: what falls due then happens at once. */
export function createTime() {
  const alarms = new Map<number, Alarm>();
  let ahead = 0;
  let errorMs = 0;
  let lastId = 0;

  /** As a phone counts its timers: no wrong clock touches it. */
  const running = () => performance.now() + ahead;
  const wait = ({ at, ring }: Pick<Alarm, 'at' | 'ring'>) => setTimeout(ring, at - running());

  function later(work: () => void, ms = 0, repeats = false): number {
    const id = ++lastId;
    const set = () => {
      const alarm = { at: running() + ms, ring };
      alarms.set(id, { ...alarm, handle: wait(alarm) });
    };
    function ring() {
      if (repeats) set();
      else alarms.delete(id);
      work();
    }
    set();
    return id;
  }

  const trueNow = () => Date.now() + ahead;

  return {
    running,
    trueNow,
    /** What the phone takes for the time of day. */
    now: () => trueNow() + errorMs,
    /** Whoever owns the phone sets its clock wrong. */
    setWrongBy(ms: number) {
      errorMs = ms;
    },
    later,
    cancel(id: number) {
      clearTimeout(alarms.get(id)?.handle);
      alarms.delete(id);
    },
    advance(ms: number) {
      ahead += ms;
      const inOrder = [...alarms.values()].sort((a, b) => a.at - b.at);
      for (const alarm of inOrder) {
        clearTimeout(alarm.handle);
        alarm.handle = wait(alarm);
      }
    },
  };
}

export type Time = ReturnType<typeof createTime>;
