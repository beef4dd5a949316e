export interface Appointment {
  at: number;
  /** The wait that was requested when the appointment was made. */
  ms: number;
  /** Null once the appointment is cancelled. */
  task: (() => unknown) | null;
}

/**
 * The appointments that the clock is waiting for, earliest first. Of two for the same time, the one
 * that was made first comes first. A full town has a hundred thousand, since each reserved ride has
 * several.
 */
export class Appointments {
  /** A binary heap: no appointment is earlier than the one at `(index - 1) >> 1`. */
  #heap: (Appointment & { order: number })[] = [];
  #made = 0;

  add(appointment: Appointment): void {
    const heap = this.#heap;
    this.#made += 1;
    const added = Object.assign(appointment, { order: this.#made });
    let place = heap.push(added) - 1;
    while (place > 0) {
      const above = (place - 1) >> 1;
      const other = heap[above];
      if (!other || isBefore(other, added)) break;
      heap[place] = other;
      place = above;
    }
    heap[place] = added;
  }

  first(): Appointment | undefined {
    while (this.#heap[0]?.task === null) this.takeFirst();
    return this.#heap[0];
  }

  takeFirst(): void {
    const heap = this.#heap;
    const last = heap.pop();
    if (!last || heap.length === 0) return;
    let place = 0;
    for (;;) {
      const [left, right] = [heap[2 * place + 1], heap[2 * place + 2]];
      const isRight = left && right && isBefore(right, left);
      const next = isRight ? right : left;
      if (!next || isBefore(last, next)) break;
      heap[place] = next;
      place = 2 * place + (isRight ? 2 : 1);
    }
    heap[place] = last;
  }

  /**
   * Empties the heap, and returns all appointments in the order in which they must be added again.
   */
  takeAll(): Appointment[] {
    const all = this.#heap.sort((a, b) => a.order - b.order);
    this.#heap = [];
    return all;
  }
}

const isBefore = (a: Appointment & { order: number }, b: Appointment & { order: number }) =>
  a.at < b.at || (a.at === b.at && a.order < b.order);
