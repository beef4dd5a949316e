import { toFix } from '@/device/location/toFix';

import type { OpenPage } from './types';

const AWAKE_AGAIN_MS = 15_000;
const CLAIM_AGAIN_MS = 2000;
/**
 * Browsers report no new position while the device stands still: the page asks for one this often.
 */
const ASK_POSITION_MS = 8000;
const CLOSELY: PositionOptions = { enableHighAccuracy: true, maximumAge: 0, timeout: 12_000 };
const REFUSED = 1;
const TOUCHES = ['touchend', 'click'] as const;
const RING_HERTZ = 880;
const RING_SECONDS = 0.5;
/** The browser may hold a sound back until the next touch. It would mean nothing by then. */
const LATE_MS = 1000;

let sound: AudioContext | undefined;

export const openPage: OpenPage = {
  keepAwake(tell) {
    let held: WakeLockSentinel | null = null;
    const { next, stop } = again(AWAKE_AGAIN_MS, async (isWanted) => {
      if (held || !('wakeLock' in navigator) || document.visibilityState === 'hidden') return;
      const lock = await navigator.wakeLock.request('screen').catch(() => null);
      if (!isWanted()) return void lock?.release().catch(() => undefined);
      held = lock;
      tell(lock !== null);
      // The browser lets the screen sleep again by itself, for example after the page was hidden.
      lock?.addEventListener('release', () => {
        held = null;
        if (isWanted()) tell(false);
      });
    });
    // Until Safari has allowed it once on this page, it only does so just after a touch. A driver
    // who has reloaded the page may touch it long before the next attempt.
    const leave = onTouch(next);
    return () => {
      leave();
      stop();
      held?.release().catch(() => undefined);
    };
  },

  claim(name, tell) {
    if (!('locks' in navigator)) {
      tell('unsupported');
      return () => undefined;
    }
    let giveBack: (() => void) | null = null;
    const { stop } = again(CLAIM_AGAIN_MS, async (isWanted) => {
      if (giveBack) return;
      await new Promise<void>((answered) => {
        navigator.locks
          .request(name, { mode: 'exclusive', ifAvailable: true }, (lock) => {
            answered();
            if (!isWanted()) return undefined;
            if (!lock) return tell('taken');
            tell('held');
            // The browser holds the name until this promise settles.
            return new Promise<void>((resolve) => {
              giveBack = resolve;
            });
          })
          .catch(() => {
            answered();
            giveBack = null;
            if (isWanted()) tell('failed');
          });
      });
    });
    return () => {
      stop();
      giveBack?.();
    };
  },

  allowSound() {
    // On the way to this screen, the user has usually touched the page already.
    if (navigator.userActivation?.hasBeenActive) startSound();
    const leave = onTouch(startSound);
    return () => {
      leave();
      sound?.suspend().catch(() => undefined);
    };
  },

  ring() {
    const since = performance.now();
    sound?.resume().then(
      () => {
        if (sound && performance.now() - since < LATE_MS) playTone(sound);
      },
      () => undefined,
    );
  },

  askBeforeLeaving() {
    const ask = (event: BeforeUnloadEvent) => {
      event.preventDefault();
      // Browsers from before 2024 ask only if this is set, and don't show its text.
      event.returnValue = '';
    };
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  },

  followPosition(take, fail) {
    if (!window.isSecureContext || !('geolocation' in navigator)) {
      fail('unsupported');
      return () => undefined;
    }
    let isWanted = true;
    const found = (position: GeolocationPosition) => {
      if (isWanted) take(toFix(position));
    };
    const missed = ({ code }: GeolocationPositionError) => {
      if (isWanted) fail(code === REFUSED ? 'refused' : 'lost');
    };
    const watch = navigator.geolocation.watchPosition(found, missed, CLOSELY);
    let isAsking = false;
    const timer = setInterval(() => {
      if (isAsking) return;
      isAsking = true;
      const answered =
        <Answer>(tell: (answer: Answer) => void) =>
        (answer: Answer) => {
          isAsking = false;
          tell(answer);
        };
      navigator.geolocation.getCurrentPosition(answered(found), answered(missed), CLOSELY);
    }, ASK_POSITION_MS);
    return () => {
      isWanted = false;
      clearInterval(timer);
      navigator.geolocation.clearWatch(watch);
    };
  },
};

function onTouch(listener: () => void): () => void {
  for (const touch of TOUCHES) window.addEventListener(touch, listener, true);
  return () => {
    for (const touch of TOUCHES) window.removeEventListener(touch, listener, true);
  };
}

/**
 * Starts the sound, or continues it: a phone call or a hidden page may have interrupted it. It then
 * stays on without being heard, so that `ring` doesn't need a touch.
 */
function startSound(): void {
  if (!('AudioContext' in window)) return;
  sound ??= new AudioContext();
  if (sound.state !== 'running') sound.resume().catch(() => undefined);
}

function playTone(context: AudioContext): void {
  const tone = context.createOscillator();
  tone.frequency.value = RING_HERTZ;
  tone.connect(context.destination);
  tone.start();
  tone.stop(context.currentTime + RING_SECONDS);
}

/**
 * Runs `attempt` at once, at each interval and with `next`, but never twice at the same time.
 */
function again(everyMs: number, attempt: (isWanted: () => boolean) => Promise<void>) {
  let isWanted = true;
  let isRunning = false;
  async function next() {
    if (isRunning) return;
    isRunning = true;
    await attempt(() => isWanted).catch(() => undefined);
    isRunning = false;
  }
  void next();
  const timer = setInterval(next, everyMs);
  const stop = () => {
    isWanted = false;
    clearInterval(timer);
  };
  return { next: () => void next(), stop };
}
