import { location } from '@/device/location/index.simulated';
import { controls, onReset } from '@/device/simulated/phone';

import type { OpenPage } from './types';

const CLAIM_AGAIN_MS = 2000;
const ASK_POSITION_MS = 8000;

/** The names that the pages of this browser hold. */
const held = new Set<string>();
let awake = 0;
let asking = 0;
let rings = 0;
onReset(() => {
  held.clear();
  awake = 0;
  asking = 0;
  rings = 0;
});

export const openPage: OpenPage = {
  keepAwake(tell) {
    awake += 1;
    tell(true);
    return () => {
      awake -= 1;
    };
  },

  claim(name, tell) {
    let isHeld = false;
    const attempt = () => {
      if (isHeld) return;
      isHeld = !held.has(name);
      if (isHeld) held.add(name);
      tell(isHeld ? 'held' : 'taken');
    };
    attempt();
    const timer = setInterval(attempt, CLAIM_AGAIN_MS);
    return () => {
      clearInterval(timer);
      if (isHeld) held.delete(name);
    };
  },

  allowSound: () => () => undefined,

  ring() {
    rings += 1;
  },

  askBeforeLeaving() {
    asking += 1;
    return () => {
      asking -= 1;
    };
  },

  followPosition(take, fail) {
    let stop = () => {};
    let isWanted = true;
    const missed = async () => {
      const { granted } = await location.foregroundPermission();
      if (isWanted) fail(granted ? 'lost' : 'refused');
    };
    const closely = { accuracy: 'high', intervalMs: 0, distanceMeters: 0 } as const;
    location
      .watch(closely, (fix) => isWanted && take(fix))
      .then((end) => {
        stop = end;
        if (!isWanted) end();
      }, missed);
    const timer = setInterval(
      () => void location.currentFix('high').then((fix) => isWanted && take(fix), missed),
      ASK_POSITION_MS,
    );
    return () => {
      isWanted = false;
      clearInterval(timer);
      stop();
    };
  },
};

export const openPageControls = controls('openPage', {
  /** Whether the screen stays on. */
  isAwake: () => awake > 0,
  /** Whether the browser would ask before this page is left. */
  asksBeforeLeaving: () => asking > 0,
  /** How often the page has made a sound. */
  rings: () => rings,
});
