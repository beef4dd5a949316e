import { Appointments } from './appointments';
import type { Appointment } from './appointments';

type Task = () => unknown;

/**
 * After the machine's clock was set back, waits of up to this length start again. Longer ones are
 * meant for a certain time of day, and keep it.
 */
const LONGEST_PAUSE_MS = 60_000;

// A wait of twice this length overflows the platform's timer and would end at once.
const LONGEST_WAIT_MS = 2 ** 30;

/** A time in the format that the app reads. */
export const iso = (time: number): string => new Date(time).toISOString();
export const isoOrNull = (time: number | null): string | null => (time === null ? null : iso(time));

/** The clock of the whole service. It runs by itself, but tests and the developer can move it. */
export class Clock {
  #ahead = 0;
  #appointments = new Appointments();
  /** When the last appointment was made. */
  #madeAt = 0;
  #alarm: ReturnType<typeof setTimeout> | undefined;

  /** Set while `playAt` runs: the time that counts as now, and the appointments that were made. */
  #past: { at: number; appointments: Appointment[] } | null = null;

  now(): number {
    return this.#past?.at ?? Date.now() + this.#ahead;
  }

  iso(): string {
    return iso(this.now());
  }

  /** Runs `task` once, after `ms`. The returned function cancels it. */
  after(ms: number, task: Task): () => void {
    const appointment: Appointment = { at: this.now() + ms, ms, task };
    if (this.#past) this.#past.appointments.push(appointment);
    else this.#await([appointment]);
    return () => {
      appointment.task = null;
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

  /**
   * Moves the clock ahead at once. All tasks that are due until then run in order, each at its own
   * time.
   */
  async advance(ms: number): Promise<void> {
    const end = this.now() + ms;
    for (let due = this.#takeDue(end); due; due = this.#takeDue(end)) {
      this.#jumpTo(Math.max(due.at, this.now()));
      await due.task?.();
    }
    this.#jumpTo(Math.max(end, this.now()));
    this.#setAlarm();
  }

  /** Sets the clock to any time, even an earlier one. Tasks that are due by then run soon after. */
  set(time: Date | number | string): void {
    this.#jumpTo(new Date(time).getTime());
    this.#setAlarm();
  }

  /**
   * Runs `task` as if it were `time`, which is in the past. Appointments that it makes are dropped
   * if their time is over by now.
   */
  playAt<T>(time: number, task: () => T): T {
    const past = { at: time, appointments: [] as Appointment[] };
    this.#past = past;
    try {
      return task();
    } finally {
      this.#past = null;
      const now = this.now();
      this.#await(past.appointments.filter(({ at }) => at > now));
    }
  }

  stop(): void {
    this.#appointments = new Appointments();
    clearTimeout(this.#alarm);
  }

  #jumpTo(time: number): void {
    this.#ahead += time - this.now();
  }

  #await(appointments: readonly Appointment[]): void {
    this.#heedSetBack();
    for (const appointment of appointments) this.#appointments.add(appointment);
    this.#madeAt = this.now();
    this.#setAlarm();
  }

  #takeDue(end: number): Appointment | undefined {
    const first = this.#appointments.first();
    if (!first || first.at > end) return undefined;
    this.#appointments.takeFirst();
    return first;
  }

  #setAlarm(): void {
    if (this.#past) return;
    this.#heedSetBack();
    clearTimeout(this.#alarm);
    const next = this.#appointments.first();
    if (!next) return;
    const wait = Math.min(Math.max(0, next.at - this.now()), LONGEST_WAIT_MS);
    this.#alarm = setTimeout(() => this.#ring(), wait);
  }

  /**
   * After the machine's clock was set back, shortens waits that would now be too long. A task that
   * runs every second would otherwise stop for an hour.
   */
  #heedSetBack(): void {
    const now = this.now();
    if (now >= this.#madeAt) return;
    this.#madeAt = now;
    for (const appointment of this.#appointments.takeAll()) {
      const { at, ms } = appointment;
      if (ms <= LONGEST_PAUSE_MS && at > now + ms) appointment.at = now + ms;
      this.#appointments.add(appointment);
    }
  }

  #ring(): void {
    for (let due = this.#takeDue(this.now()); due; due = this.#takeDue(this.now())) {
      if (due.task) void runTask(due.task);
    }
    this.#setAlarm();
  }
}

/** Runs a task. An error in it is only logged, so that neither the service nor other tasks end. */
export async function runTask(task: Task): Promise<void> {
  try {
    await task();
  } catch (error) {
    console.error('Error in a scheduled task:', error);
  }
}
