import { createElement, Fragment, useEffect } from 'react';

import { createListeners } from '@/device/listeners';
import { controls, onReset } from '@/device/simulated/phone';

import type { Navigation, NavigationController } from './types';

const calls: string[] = [];
const replaced = createListeners<void>();
let missing: string[] = [];
let failing: string[] = [];
onReset(() => {
  calls.length = 0;
  missing = [];
  failing = [];
});

function newController(): NavigationController {
  const call = (name: string) => async () => {
    calls.push(name);
    if (failing.includes(name)) throw new Error(`${name} failed`);
  };
  const controller: NavigationController = {
    stopGuidance: call('stopGuidance'),
    clearDestinations: call('clearDestinations'),
    setBackgroundLocationUpdatesEnabled(enabled) {
      return call(`setBackgroundLocationUpdatesEnabled ${enabled}`)();
    },
    stopUpdatingLocation: call('stopUpdatingLocation'),
  };
  return Object.fromEntries(Object.entries(controller).filter(([name]) => !missing.includes(name)));
}

export const navigation: Navigation = {
  Provider({ onController, children }) {
    useEffect(() => {
      const tell = () => onController(newController());
      tell();
      const leave = replaced.subscribe(tell);
      return () => {
        leave();
        onController(null);
      };
    }, [onController]);
    return createElement(Fragment, null, children);
  },
};

export const navigationControls = controls('navigation', {
  /** What the app asked of the SDK, oldest first. */
  calls: () => [...calls],
  /** A new controller takes the place of the last one; parts of it may be missing or fail. */
  replaceController(parts: { missing?: string[]; failing?: string[] } = {}) {
    missing = parts.missing ?? [];
    failing = parts.failing ?? [];
    replaced.emit();
  },
});
