import type { Clock } from '../clock';
import { newId } from '../ids';

/** One message to a passenger: a row of the notification centre and the data of a push. */
export interface Notification {
  id: string;
  title: string;
  message: string;
  type: string;
  category: string;
  /** Where a tap leads; without one the app chooses by type. */
  actionPath?: string;
  createdAt: number;
  readAt: number | null;
}

export type Message = Pick<Notification, 'title' | 'message' | 'type' | 'category' | 'actionPath'>;

const MOST_KEPT = 200;

export class Notifications {
  #rows = new Map<string, Notification[]>();

  constructor(private readonly clock: Clock) {}

  /** Newest first. */
  of(accountId: string): Notification[] {
    return this.#rows.get(accountId) ?? [];
  }

  add(accountId: string, message: Message): Notification {
    const createdAt = this.clock.now();
    const row = { ...message, id: newId('aviso'), createdAt, readAt: null };
    this.#rows.set(accountId, [row, ...this.of(accountId)].slice(0, MOST_KEPT));
    return row;
  }

  markRead(accountId: string, chosen: (row: Notification) => boolean): void {
    for (const row of this.of(accountId)) if (chosen(row)) row.readAt ??= this.clock.now();
  }

  remove(accountId: string, chosen: (row: Notification) => boolean): void {
    this.#rows.set(
      accountId,
      this.of(accountId).filter((row) => !chosen(row)),
    );
  }

  clear(): void {
    this.#rows.clear();
  }
}

/** The fields that tell the app where a tap on the message leads. */
export const pushData = ({ id, type, category, actionPath }: Notification) => ({
  type,
  notificationCategory: category,
  ...(actionPath && { actionPath }),
  targetMode: 'PASSENGER',
  notificationId: id,
});

export const notificationRecord = (row: Notification) => ({
  id: row.id,
  title: row.title,
  message: row.message,
  body: row.message,
  category: row.category,
  type: row.type,
  readAt: row.readAt && new Date(row.readAt).toISOString(),
  createdAt: new Date(row.createdAt).toISOString(),
  ...(row.actionPath && { actionPath: row.actionPath }),
  data: pushData(row),
});
