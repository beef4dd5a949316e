import { noticeTag, type PushData } from '@/domain/messages';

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

/** Every way in which the service speaks to people by itself. */
export class Messenger {
  constructor(private readonly channels: Channels) {}

  get world(): World {
    return this.channels.world;
  }

  /** To the screens that are open now. */
  send(accountId: string, event: string, payload: object = {}): void {
    this.channels.realtime.send(accountId, event, payload);
  }

  /** A row of the notification centre and, unless they are switched off, a push. */
  tellPassenger(accountId: string, message: Message): void {
    const account = this.world.accounts.get(accountId);
    if (!account || account.isSimulated) return;
    const row = this.channels.notifications.add(accountId, message);
    if (!account.preferences.alerts) return;
    this.#push(accountId, 'passenger', {
      title: row.title,
      body: row.message,
      data: pushData(row),
      channelId: account.preferences.quiet ? 'kelto-silencioso' : 'kelto-alertas',
    });
  }

  /** What concerns the account itself: a phone on which it only drives hears of it, too. */
  tellOwner(accountId: string, message: Message): void {
    this.tellPassenger(accountId, message);
    const { type, title, message: words } = message;
    const push: Push = {
      title,
      // There is no way to mend a password at the drivers' sign-in.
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
   * What concerns a driver's earnings: a phone on which they only travel hears of it, too, whatever alerts the
   * passenger wants. A tap opens the driver mode, where it can be mended.
   */
  tellEarner(accountId: string, message: Message): void {
    const { type, title, message: body } = message;
    this.channels.notifications.add(accountId, message);
    this.tellDriver(accountId, title, body, { type });
    const data: PushData = { type, targetMode: 'DRIVER' };
    // A phone that was never in the driver mode doesn't know that mode's channel.
    const push: Push = { title, body, data, channelId: 'kelto-alertas' };
    this.channels.phones.push(accountId, 'passenger', push, 'driver');
  }

  /** Drivers have no notification centre: a push alone. */
  tellDriver(accountId: string, title: string, body: string, data: Omit<PushData, 'targetMode'>) {
    this.#push(accountId, 'driver', {
      title,
      body,
      data: { ...data, targetMode: 'DRIVER' },
      channelId: 'kelto-conductores',
    });
  }

  #push(accountId: string, mode: Mode, message: Push): void {
    const { phones, browsers } = this.channels;
    const { title, body, data } = message;
    const { type, actionPath } = data;
    const tag = noticeTag(type);
    phones.push(accountId, mode, { ...message, tag });
    void browsers.push(accountId, mode, { type, title, body, tag, actionPath });
  }
}
