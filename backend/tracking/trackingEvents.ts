import type { Unit } from '../units/unit';

export type TrackingEvent =
  /** The unit that somebody marked has come close. */
  | { type: 'unit-near'; accountId: string; unit: Unit }
  /** A vehicle that suits somebody who waits for the next one. */
  | { type: 'unit-approaching'; accountId: string; unit: Unit; minutes: number };
