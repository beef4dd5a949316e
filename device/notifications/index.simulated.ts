import { appState } from '@/device/app-state/index.simulated';
import { createListeners } from '@/device/listeners';
import { hasScreen } from '@/device/page';
import { reachability } from '@/device/reachability/index.simulated';
import { app } from '@/device/simulated/app';
import { dropBanner, liftBanner } from '@/device/simulated/banner';
import {
  type PermissionAnswer,
  type PermissionState,
  simulatedPermission,
} from '@/device/simulated/permission';
import { controls, kept, onReset } from '@/device/simulated/phone';

import type {
  NotificationChannel,
  NotificationData,
  Notifications,
  NotificationTap,
  ReceivedNotification,
} from './types';

interface Message {
  title: string;
  body: string;
  data?: NotificationData;
  channelId?: string;
  tag?: string;
}

/** Android shows only this many notifications of an app, and makes no sound for further ones. */
const MOST_SHOWN = 25;

const permission = simulatedPermission('notifications', {
  title: '¿Permitir que Kelto te envíe notificaciones?',
  message: '',
});
const channels = kept<Record<string, NotificationChannel>>('notificationChannels', {});
const list = kept<ReceivedNotification[]>('notifications', []);
// The phone keeps the tap that opened the app, and passes it to each new run. A run can only clear
// its own copy.
const openedBy = kept<NotificationTap | null>('lastNotificationTap', null);
let lastTap = openedBy.read();
const badge = kept('badge', 0);
const pushId = kept<string | null>('pushId', null);

const received = createListeners<ReceivedNotification>();
const tapped = createListeners<NotificationTap>();
let presentsInForeground = false;
let tokenFailure: string | null = null;
let isConnected = false;
onReset(() => {
  tokenFailure = null;
  lastTap = null;
});
app.onClose(() => {
  openedBy.write(null);
  lastTap = null;
});

function ownPushId(): string {
  if (tokenFailure) throw new Error(tokenFailure);
  const id = pushId.read() ?? Math.random().toString(36).slice(2).padEnd(12, '0');
  pushId.write(id);
  void connect(id);
  return id;
}

const deviceToken = (id: string) => `simulated-device-${id}`;
const relayToken = (id: string) => `SimulatedPushToken[${id}]`;

/**
 * On the desk the local service stands in for the push relay and reaches this phone by its token.
 */
async function connect(id: string) {
  if (!hasScreen || isConnected) return;
  isConnected = true;
  const { io } = await import('socket.io-client');
  io('/phones', { auth: { token: relayToken(id) } }).on('notification', receive);
}

const knownId = pushId.read();
if (knownId) void connect(knownId);

/**
 * Delivers a push. While the app is open, it shows the push itself, and knows the tag only from the
 * data.
 */
function receive({ tag, ...message }: Message): string {
  const isOpen = appState.current() === 'active';
  return arrive({ ...message, tag: isOpen ? (message.data?.tag as string | undefined) : tag });
}

function arrive({ title, body, data = {}, channelId, tag }: Message): string {
  const sentAt = Date.now();
  const id = tag ?? `n${sentAt}-${Math.random()}`;
  const notification = { id, sentAt, title, body, data };
  const isOpen = appState.current() === 'active';
  const others = list.read().filter((shown) => shown.id !== id);
  const isShown = permission.current().granted && (presentsInForeground || !isOpen);
  if (isShown && others.length < MOST_SHOWN) {
    if (hasScreen) liftBanner(id);
    list.write([notification, ...others]);
    const isQuiet = channels.read()[channelId ?? '']?.importance === 'low';
    if (hasScreen && !isQuiet) dropBanner(notification, () => tap(notification.id));
  }
  // The app hears of a notification that arrives in the background only when it is tapped.
  if (isOpen) received.emit(notification);
  return notification.id;
}

function takeAway(gone: ReceivedNotification[]) {
  const ids = gone.map(({ id }) => id);
  list.write(list.read().filter(({ id }) => !ids.includes(id)));
  if (hasScreen) ids.forEach(liftBanner);
}

function tap(id: string, isDefaultAction = true) {
  const notification = list.read().find((shown) => shown.id === id);
  if (!notification) throw new Error(`No notification "${id}" is shown.`);
  takeAway([notification]);
  const answer = { notification, isDefaultAction };
  openedBy.write(answer);
  lastTap = answer;
  const wasClosed = app.isClosed();
  app.open();
  if (!wasClosed) tapped.emit(answer);
}

export const notifications: Notifications = {
  permission: async () => permission.current(),
  requestPermission: () => permission.request(),
  async createChannel(channel) {
    // An existing channel keeps all its settings except its name and description.
    const { id, name, description } = channel;
    const known = channels.read()[id];
    channels.write({ ...channels.read(), [id]: known ? { ...known, name, description } : channel });
  },
  presentInForeground() {
    presentsInForeground = true;
  },
  devicePushToken: async () => ({ type: 'android', data: deviceToken(ownPushId()) }),
  async relayPushToken() {
    if ((await reachability.current()) === false) throw new TypeError('Network request failed');
    return relayToken(ownPushId());
  },
  async showLocal(content) {
    arrive(content);
  },
  onReceived: received.subscribe,
  onTapped: tapped.subscribe,
  lastTap: async () => lastTap,
  async clearLastTap() {
    lastTap = null;
  },
  shown: async () => list.read().map(({ id }) => ({ id, tag: id })),
  removeShown: async (ids) => takeAway(list.read().filter(({ id }) => ids.includes(id))),
  clearShown: async () => takeAway(list.read()),
  async setBadge(count) {
    if (count > 0 || list.read().length === 0) badge.write(count);
  },
};

export const notificationsControls = controls('notifications', {
  /** Delivers a push to the phone. Returns its id, by which it can be tapped while it is shown. */
  receive,
  tap,
  /** What the list of notifications shows, newest first. */
  shown: () => list.read(),
  clear: () => takeAway(list.read()),
  badge: () => badge.read(),
  channels: () => Object.values(channels.read()),
  setPermission: (state: PermissionState) => permission.set(state),
  answerPermission: (answer: PermissionAnswer) => permission.answerNext(answer),
  /** Restarts the app where the user left it, after the system had ended it to save memory. */
  startAgain() {
    lastTap = openedBy.read();
  },
  permission: () => permission.state(),
  promptsShown: () => permission.promptsShown(),
  /** Makes every request for a push token fail with this message, until it is null. */
  failTokensWith(message: string | null) {
    tokenFailure = message;
  },
});
