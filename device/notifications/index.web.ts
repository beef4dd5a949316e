import type { Notifications } from './types';

const notHere = async () => {
  throw new Error('Browsers have no phone notifications: see the capability for web push.');
};
const denied = async () => ({ granted: false, canAskAgain: false, status: 'denied' });
const nothing = async () => undefined;

export const notifications: Notifications = {
  permission: denied,
  requestPermission: denied,
  createChannel: nothing,
  presentInForeground: () => undefined,
  devicePushToken: async () => ({ type: 'web', data: '' }),
  relayPushToken: notHere,
  showLocal: notHere,
  onReceived: () => () => undefined,
  onTapped: () => () => undefined,
  lastTap: async () => null,
  clearLastTap: nothing,
  shown: async () => [],
  removeShown: nothing,
  clearShown: nothing,
  setBadge: nothing,
};
