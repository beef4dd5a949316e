interface Alarm {
  at: number;
  ring: () => void;
  handle: NodeJS.Timeout;
}

/**
 * The phone's time. It runs by itself, and can be moved forward. Then everything due happens at
 * once.
 */
export function createTime() {
  const alarms = new Map<number, Alarm>();
  let ahead = 0;
  let errorMs = 0;
  let lastId = 0;

  /** The time by which a phone runs its timers. It doesn't depend on the clock. */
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

  let sleptMs = 0;
  const trueNow = () => Date.now() + ahead + sleptMs;

  return {
    running,
    trueNow,
    /** The time of day, as the phone shows it. */
    now: () => trueNow() + errorMs,
    /** Sets the phone's clock wrong by this much. */
    setWrongBy(ms: number) {
      errorMs = ms;
    },
    /** The phone sleeps in somebody's pocket. Its timers don't count that time. */
    sleep(ms: number) {
      sleptMs += ms;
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
