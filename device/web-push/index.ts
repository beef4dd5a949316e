import type { WebPush } from './types';

const notHere = async () => {
  throw new Error('Web Push belongs to browsers.');
};

/** Phones have their own push messages: see `device/notifications`. */
export const webPush: WebPush = {
  isSupported: () => false,
  permission: () => 'denied',
  installWorker: async () => undefined,
  worker: async () => null,
  readyWorker: notHere,
  onWorkerMessage: () => () => undefined,
  storage: { getItem: () => null, setItem: () => undefined, removeItem: () => undefined },
};
