import type { Reachability } from './types';

// A machine without internet calls itself offline although a service on the machine itself answers.
const isLocalPage = /(^|\.)localhost$|^127\.|^\[::1\]$/.test(location.hostname);

const online = () => isLocalPage || navigator.onLine;

export const reachability: Reachability = {
  current: async () => online(),
  subscribe(listener) {
    const report = () => listener(online());
    window.addEventListener('online', report);
    window.addEventListener('offline', report);
    return () => {
      window.removeEventListener('online', report);
      window.removeEventListener('offline', report);
    };
  },
};
