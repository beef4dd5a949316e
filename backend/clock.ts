type Task = () => unknown;

interface Appointment {
  at: number;
  /** How long it was to be awaited. */
  ms: number;
  task: Task;
}

/** What waits longer than this is meant for an hour of the day. */
const LONGEST_PAUSE_MS = 60_000;

// Longer waits overflow the platform's timer and would end at once.
const LONGEST_WAIT_MS = 2 ** 30;

/** A moment as the app reads it. */
export const iso = (time: number): string => new Date(time).toISOString();
export const isoOrNull = (time: number | null): string | null => (time === null ? null : iso(time));

/** The time of the whole service. It runs by itself; tests and the developer may move it ahead. */
export class Clock {
  #ahead = 0;
  #appointments: Appointment[] = [];
  #alarm: ReturnType<typeof setTimeout> | undefined;

  /** The instant that is being told of, while the past is played. */
  #past: number | null = null;

  now(): number {
    return this.#past ?? Date.now() + this.#ahead;
  }

  iso(): string {
    return iso(this.now());
  }

  /** Runs `task` once; the function returned calls it off. */
  after(ms: number, task: Task): () => void {
    const appointment = { at: this.now() + ms, ms, task };
    this.#appointments.push(appointment);
    this.#setAlarm();
    return () => {
      this.#appointments = this.#appointments.filter((other) => other !== appointment);
      this.#setAlarm();
    };
  }

  every(ms: number, task: Task): () => void {
    let callOff = () => {};
    const next = () => {
      callOff = this.after(ms, () => {
        next();
        return task();
      });
    };
    next();
    return () => callOff();
  }

  /** Lets the time pass at once, and everything happen in its order that falls due on the way. */
  async advance(ms: number): Promise<void> {
    const end = this.now() + ms;
    for (let due = this.#next(); due && due.at <= end; due = this.#next()) {
      this.#jumpTo(Math.max(due.at, this.now()));
      this.#remove(due);
      await due.task();
    }
    this.#jumpTo(Math.max(end, this.now()));
    this.#setAlarm();
  }

  /** Puts the clock to any instant, also an earlier one. What fell due in between happens soon. */
  set(time: Date | number | string): void {
    this.#jumpTo(new Date(time).getTime());
    this.#setAlarm();
  }

  /** Plays what happened at an earlier instant. What fell due before today is over, and isn't awaited. */
  playAt<T>(time: number, task: () => T): T {
    const before = new Set(this.#appointments);
    this.#past = time;
    try {
      return task();
    } finally {
      this.#past = null;
      const now = this.now();
      this.#appointments = this.#appointments.filter(
        (appointment) => appointment.at > now || before.has(appointment),
      );
      this.#setAlarm();
    }
  }

  stop(): void {
    this.#appointments = [];
    clearTimeout(this.#alarm);
  }

  #jumpTo(time: number): void {
    this.#ahead += time - this.now();
  }

  #next(): Appointment | undefined {
    return this.#appointments.reduce<Appointment | undefined>(
      (first, other) => (first && first.at <= other.at ? first : other),
      undefined,
    );
  }

  #remove(appointment: Appointment): void {
    this.#appointments = this.#appointments.filter((other) => other !== appointment);
  }

  #setAlarm(): void {
    if (this.#past !== null) return;
    this.#heedSetBack();
    clearTimeout(this.#alarm);
    const next = this.#next();
    if (!next) return;
    const wait = Math.min(Math.max(0, next.at - this.now()), LONGEST_WAIT_MS);
    this.#alarm = setTimeout(() => this.#ring(), wait);
  }

  /** Once the machine's clock was put back, what happens every second would stand still for an hour. */
  #heedSetBack(): void {
    const now = this.now();
    for (const appointment of this.#appointments) {
      const { at, ms } = appointment;
      if (ms <= LONGEST_PAUSE_MS && at > now + ms) appointment.at = now + ms;
    }
  }

  #ring(): void {
    for (let due = this.#next(); due && due.at <= this.now(); due = this.#next()) {
      this.#remove(due);
      void run(due.task);
    }
    this.#setAlarm();
  }
}

/** Nobody waits for it: a fault in one task must not end the service. */
async function run(task: Task): Promise<void> {
  try {
    await task();
  } catch (error) {
    console.error('A fault in a task of the clock:', error);
  }
}
