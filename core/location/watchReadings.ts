import { location } from '@/device/location';
import type { Fix, LocationAccuracy } from '@/device/location/types';
import { isOnEarth } from '@/domain/coordinates';

import { capturedAt } from './backgroundPositions';

/** A position as the service expects it, without the values that the phone can't measure. */
export interface Reading {
  lat: number;
  lng: number;
  /** Metres per second. */
  speed?: number;
  /** Degrees from north. */
  heading?: number;
  /** Metres. */
  accuracy?: number;
  /** ISO 8601, the service's time. */
  capturedAt: string;
}

/** Null if the coordinates are invalid. */
export function readingOf(fix: Fix): Reading | null {
  if (!isOnEarth(fix)) return null;
  const measured = (value: number | null, least = 0) =>
    value !== null && Number.isFinite(value) && value >= least ? value : undefined;
  return {
    lat: fix.latitude,
    lng: fix.longitude,
    speed: measured(fix.speed),
    heading: measured(fix.heading),
    accuracy: measured(fix.accuracy, -Infinity),
    capturedAt: capturedAt(fix),
  };
}

/**
 * The phone's position now. Null if it isn't permitted, and while location is turned off: the phone
 * would ask the user to turn it on each time.
 */
export async function readPosition(): Promise<Reading | null> {
  const { granted } = await location.foregroundPermission();
  if (!granted || !(await location.servicesEnabled())) return null;
  return readingOf(await location.currentFix('high'));
}

interface Watch {
  accuracy: LocationAccuracy;
  intervalMs: number;
  distanceMeters: number;
}

const AGAIN_MS = 5000;

/**
 * Watches the phone's position while a screen needs it. Never asks for the permission. If the phone
 * can't report its position, this calls `onUnavailable` and goes on trying.
 */
export function watchReadings(
  take: (reading: Reading) => void,
  options: Watch = { accuracy: 'high', intervalMs: 1000, distanceMeters: 3 },
  onUnavailable = () => {},
): () => void {
  let isWanted = true;
  let stop = () => {};
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function start() {
    if (!(await location.foregroundPermission()).granted) throw new Error('Not permitted');
    if (!isWanted) return;
    stop = await location.watch(options, (fix) => {
      const reading = isWanted && readingOf(fix);
      if (reading) take(reading);
    });
    // It was stopped while it was starting.
    if (!isWanted) stop();
  }
  function tryAgainLater() {
    if (isWanted) timer = setTimeout(() => void again().catch(tryAgainLater), AGAIN_MS);
  }
  /** Check this first: while location is off, each start would ask the user to switch it on. */
  async function again() {
    if (!(await location.servicesEnabled())) throw new Error('Switched off');
    await start();
  }
  start().catch(() => {
    if (isWanted) onUnavailable();
    tryAgainLater();
  });
  return () => {
    isWanted = false;
    clearTimeout(timer);
    stop();
  };
}
