import { useEffect, useRef, useState } from 'react';
import { Animated } from 'react-native';

import { motionDuration } from '@/passenger/maps/motionRules';

import { slide } from './slide';

interface Stand {
  /** Where the vehicle's marker belongs, in pixels from the start of the track. */
  left: number;
  /** The track's width in pixels, and its range in metres if that can change. */
  width: number;
  range?: number;
  meters: number;
  lastSeenAt: string;
}

const NUDGE_MS = 250;

/**
 * Milliseconds that a marker slides to its new place, or 0 if it jumps there. It jumps if the track
 * has changed, if it would slide backwards, or if the move is too long to have been driven.
 */
export function slideDuration(
  from: Omit<Stand, 'lastSeenAt'>,
  to: Omit<Stand, 'lastSeenAt'>,
  passedMs: number,
): number {
  const isOtherTrack = from.width !== to.width || from.range !== to.range;
  if (isOtherTrack || to.left < from.left) return 0;
  if (from.meters === to.meters) return NUDGE_MS;
  return motionDuration(passedMs, Math.abs(to.meters - from.meters));
}

/** The place of a vehicle's marker on its track. It slides from report to report. */
export function useSlide({ left, width, range, meters, lastSeenAt }: Stand): Animated.Value {
  const [x] = useState(() => new Animated.Value(left));
  const last = useRef<{ stand: Stand; at: number } | null>(null);
  const stop = useRef(() => {});

  useEffect(() => {
    const from = last.current;
    const stand = { left, width, range, meters, lastSeenAt };
    const at = performance.now();
    last.current = { stand, at };
    const keys = ['left', 'width', 'range', 'meters'] as const;
    if (!from || keys.every((key) => from.stand[key] === stand[key])) return;
    stop.current();
    const duration = slideDuration(from.stand, stand, at - from.at);
    if (duration === 0) return x.setValue(left);
    stop.current = slide(x, left, duration);
  }, [x, left, width, range, meters, lastSeenAt]);
  useEffect(() => () => stop.current(), []);
  return x;
}
