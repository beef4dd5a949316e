import type {
  AddressedMessageType,
  MessageType,
  Notification,
  PassengerMessageType,
  PushData,
} from '@/domain/messages';

import { iso, isoOrNull } from '../clock';
import type { Clock } from '../clock';
import { newId } from '../ids';
import type { Journal } from '../store/journal';
import { Records } from '../store/records';

/** One message to a passenger: a row of the notification centre and the data of a push. */
export interface Notice {
  readonly id: string;
  readonly accountId: string;
  readonly title: string;
  readonly message: string;
  readonly type: MessageType;
  readonly category: string;
  /** The screen that a tap opens. Without one, the app chooses it by type. */
  readonly actionPath?: string;
  readonly createdAt: number;
  readonly readAt: number | null;
}

const NEW_NOTICE: Omit<
  Notice,
  'id' | 'accountId' | 'title' | 'message' | 'type' | 'category' | 'createdAt'
> = { readAt: null };

export type Message = Pick<Notice, 'title' | 'message' | 'category'> &
  (
    | { type: PassengerMessageType; actionPath?: string }
    | { type: AddressedMessageType; actionPath: string }
  );

const MOST_KEPT = 50;

export class Notifications {
  readonly rows: Records<Notice>;
  #of: (accountId: string) => readonly Notice[];

  constructor(
    private readonly clock: Clock,
    journal: Journal,
  ) {
    this.rows = new Records('notice', journal, NEW_NOTICE);
    this.#of = this.rows.index(({ accountId }) => accountId);
  }

  /** Newest first. */
  of(accountId: string): Notice[] {
    return [...this.#of(accountId)].reverse().sort((a, b) => b.createdAt - a.createdAt);
  }

  add(accountId: string, message: Message): Notice {
    const createdAt = this.clock.now();
    const row = { ...NEW_NOTICE, ...message, id: newId('aviso'), accountId, createdAt };
    this.rows.add(row);
    for (const { id } of this.of(accountId).slice(MOST_KEPT)) this.rows.remove(id);
    return row;
  }

  markRead(accountId: string, isMeant: (row: Notice) => boolean): void {
    const readAt = this.clock.now();
    for (const row of this.of(accountId)) {
      if (isMeant(row) && row.readAt === null) this.rows.update(row, { readAt });
    }
  }

  remove(accountId: string, isMeant: (row: Notice) => boolean): void {
    for (const row of this.of(accountId)) if (isMeant(row)) this.rows.remove(row.id);
  }

  clear(): void {
    this.rows.clear();
  }
}

/** The fields that tell the app which screen a tap on the message opens. */
export const pushData = ({ id, type, category, actionPath }: Notice): PushData => ({
  type,
  notificationCategory: category,
  ...(actionPath && { actionPath }),
  targetMode: 'PASSENGER',
  notificationId: id,
});

export const notificationRecord = (row: Notice): Notification => ({
  id: row.id,
  title: row.title,
  message: row.message,
  body: row.message,
  category: row.category,
  type: row.type,
  readAt: isoOrNull(row.readAt),
  createdAt: iso(row.createdAt),
  ...(row.actionPath && { actionPath: row.actionPath }),
  data: pushData(row),
});
