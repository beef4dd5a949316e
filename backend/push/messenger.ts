import { type DriverMessageType, noticeTag, type PushData } from '@/domain/messages';

import type { Realtime } from '../realtime/realtime';
import type { World } from '../world';
import type { Browsers } from './browsers';
import { pushData } from './notifications';
import type { Message, Notifications } from './notifications';
import type { Mode, Phones, Push } from './phones';

interface Channels {
  world: World;
  realtime: Realtime;
  notifications: Notifications;
  phones: Phones;
  browsers: Browsers;
}

/** How long a notification stays: until a newer one replaces it, or until it no longer matters. */
interface Lasts {
  tag?: string;
  /** Most messages are only true for minutes, so this is the time for the others. */
  until?: number;
}

/** Sends people live updates and notifications. */
export class Messenger {
  constructor(private readonly channels: Channels) {}

  get world(): World {
    return this.channels.world;
  }

  /** Sends a live update to the account's open apps. */
  send(accountId: string, event: string, payload: object = {}): void {
    this.channels.realtime.send(accountId, event, payload);
  }

  /**
   * Adds a row to the passenger's notification centre and, unless they have turned alerts off,
   * sends a push.
   */
  tellPassenger(accountId: string, message: Message, lasts?: Lasts): void {
    const account = this.world.accounts.get(accountId);
    if (!account || account.isSimulated) return;
    const row = this.channels.notifications.add(accountId, message);
    if (!account.preferences.alerts) return;
    this.#push(accountId, 'passenger', {
      title: row.title,
      body: row.message,
      data: pushData(row),
      channelId: account.preferences.quiet ? 'kelto-silencioso' : 'kelto-alertas',
      ...lasts,
    });
  }

  /** For messages about the account itself. Phones that are only used for driving get them, too. */
  tellOwner(accountId: string, message: Message & { type: 'SECURITY' }): void {
    this.tellPassenger(accountId, message);
    const { type, title, message: words } = message;
    const push: Push = {
      title,
      // Drivers can't reset a password on their own sign-in screen.
      body: `${words} Hazlo desde el modo pasajero.`,
      data: { type, targetMode: 'DRIVER' },
      channelId: 'kelto-conductores',
    };
    const isToldAsPassenger = this.world.accounts.get(accountId)?.preferences.alerts;
    this.channels.phones.push(
      accountId,
      'driver',
      push,
      isToldAsPassenger ? 'passenger' : undefined,
    );
  }

  /**
   * For messages about a driver's earnings, such as a new payout account. Phones that they only use
   * as a passenger get them, too, even if alerts are turned off. A tap opens the driver mode, where
   * they can correct the account.
   */
  tellEarner(accountId: string, message: Message & { type: 'SECURITY' }): void {
    const { type, title, message: body } = message;
    this.channels.notifications.add(accountId, message);
    this.tellDriver(accountId, title, body, { type });
    const data: PushData = { type, targetMode: 'DRIVER' };
    // A phone that was never in the driver mode doesn't have that mode's notification channel.
    const push: Push = { title, body, data, channelId: 'kelto-alertas' };
    this.channels.phones.push(accountId, 'passenger', push, 'driver');
  }

  /** Only sends a push, since drivers have no notification centre. */
  tellDriver(
    accountId: string,
    title: string,
    body: string,
    data: Pick<PushData, 'unitId' | 'requestId'> & { type: DriverMessageType },
    lasts?: Lasts,
  ) {
    this.#push(accountId, 'driver', {
      title,
      body,
      data: { ...data, targetMode: 'DRIVER' },
      channelId: 'kelto-conductores',
      ...lasts,
    });
  }

  #push(accountId: string, mode: Mode, { until, ...message }: Push & Lasts): void {
    const { phones, browsers } = this.channels;
    const { title, body, data, channelId } = message;
    const { type, actionPath, requestId } = data;
    const tag = message.tag ?? noticeTag(type);
    phones.push(accountId, mode, { ...message, tag });
    // Browsers have no channels.
    const silent = channelId === 'kelto-silencioso';
    const push = { type, title, body, tag, actionPath, requestId, silent };
    void browsers.push(accountId, mode, push, until);
  }
}
