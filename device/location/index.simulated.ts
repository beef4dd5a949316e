import {
  type PermissionAnswer,
  type PermissionState,
  simulatedPermission,
} from '@/device/simulated/permission';
import { controls, kept, onReset } from '@/device/simulated/phone';
import { type Place, receiver } from '@/device/simulated/receiver';

import { paced } from './pace';
import type { Fix, Location, LocationPermission, PositionPermission } from './types';

const foreground = simulatedPermission('location', {
  title: '¿Permitir que Kelto acceda a la ubicación de este dispositivo?',
  message: 'Mientras la app está en uso.',
});
const background = simulatedPermission('backgroundLocation', {
  title: '¿Permitir la ubicación todo el tiempo?',
  message: 'Kelto también podrá ver la ubicación cuando la app esté minimizada o cerrada.',
});
const servicesEnabled = kept('locationServices', true);
const sharesPrecise = kept('preciseLocation', true);

let nextIsPrecise: boolean | null = null;
let failure: string | null = null;
let delayMs = 0;
onReset(() => {
  nextIsPrecise = null;
  failure = null;
  delayMs = 0;
});

const toPermission = ({ granted, canAskAgain }: LocationPermission): LocationPermission => ({
  granted,
  canAskAgain,
});

const toPositionPermission = (answer: LocationPermission): PositionPermission => ({
  ...toPermission(answer),
  precise: answer.granted && sharesPrecise.read(),
});

function assertReadable() {
  if (!foreground.current().granted) throw new Error('Not authorized to use location services');
  if (!servicesEnabled.read()) {
    throw new Error('Location request failed due to unsatisfied device settings');
  }
}

export const location: Location = {
  servicesEnabled: async () => servicesEnabled.read(),
  foregroundPermission: async () => toPositionPermission(foreground.current()),
  async requestForegroundPermission() {
    // A user who shares an approximate position is asked again, for the precise one.
    const isUpgrade = foreground.current().granted && !sharesPrecise.read();
    if (isUpgrade) foreground.countPrompt();
    const answer = await foreground.request();
    if (nextIsPrecise !== null) sharesPrecise.write(nextIsPrecise);
    nextIsPrecise = null;
    return toPositionPermission(answer);
  },

  async currentFix() {
    assertReadable();
    const message = failure;
    failure = null;
    if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (message) throw new Error(message);
    return receiver.read();
  },

  async lastKnownFix({ maxAgeMs, requiredAccuracyMeters }) {
    if (!foreground.current().granted) throw new Error('Not authorized to use location services');
    const fix = receiver.remembered();
    if (!fix || Date.now() - fix.timestamp > maxAgeMs) return null;
    return (fix.accuracy ?? Infinity) <= requiredAccuracyMeters ? fix : null;
  },

  async watch(options, listener) {
    assertReadable();
    let last: Fix | null = null;
    const feed = paced(options, { read: () => last, write: (fix) => (last = fix) }, listener);
    const leave = receiver.follow((fix) => {
      if (foreground.current().granted && servicesEnabled.read()) feed.offer(fix);
    });
    // The first fix comes by itself, soon after the watch has begun.
    const first = setTimeout(() => last ?? feed.offer(receiver.read()), 0);
    return () => {
      clearTimeout(first);
      feed.stop();
      leave();
    };
  },
};

/** The background permission, which is on the same page of the phone's settings. */
export const backgroundPermission = {
  current: () => toPermission(background.current()),
  /** Android doesn't ask for it until the foreground permission is granted. */
  request: async () =>
    foreground.current().granted
      ? toPermission(await background.request())
      : { granted: false, canAskAgain: background.current().canAskAgain },
};

export const locationControls = controls('location', {
  /**
   * Moves the phone. By default, it then stands still and has a good fix. Resolves when the
   * background tasks are done.
   */
  moveTo: ({
    latitude,
    longitude,
    speed = 0,
    heading = null,
    accuracy = 8,
  }: Pick<Place, 'latitude' | 'longitude'> & Partial<Place>) =>
    receiver.moveTo({ latitude, longitude, speed, heading, accuracy }),

  setPermission(foregroundState: PermissionState, backgroundState: PermissionState) {
    foreground.set(foregroundState);
    background.set(backgroundState);
  },
  /** What the user will say to the next request; "block" is a refusal for good. */
  answerPermission(answer: PermissionAnswer) {
    foreground.answerNext(answer);
  },
  answerBackgroundPermission(answer: PermissionAnswer) {
    background.answerNext(answer);
  },
  promptsShown: () => ({
    foreground: foreground.promptsShown(),
    background: background.promptsShown(),
  }),
  permissions: () => ({
    foreground: foreground.state(),
    background: background.state(),
  }),

  setServicesEnabled: (enabled: boolean) => servicesEnabled.write(enabled),
  /** Makes the next request for the current position fail. */
  failNext(message = 'Current location is unavailable') {
    failure = message;
  },
  /** How long the phone takes to find its position. */
  setDelay(ms: number) {
    delayMs = ms;
  },
  /** Whether the user shares the exact position, or only an approximate one. */
  setPrecise: (precise: boolean) => sharesPrecise.write(precise),
  /** Whether the user will choose the exact position at the next request. */
  answerPrecise(precise: boolean) {
    nextIsPrecise = precise;
  },
});
