const TRUSTED_METERS = 65;
/** The vaguest accuracy with which a browser can run a workday. */
const NEARBY_METERS = 100;

/** Metres; unknown on some phones. */
interface Told {
  accuracy: number | null;
}

/**
 * Whether a position is so vague that it only shows where something is within hundreds of metres.
 */
export const isVague = ({ accuracy }: Told): boolean => (accuracy ?? 0) > TRUSTED_METERS;

/** Whether a position shows if a vehicle is near a stop, or at the end of its line. */
export const tellsNearby = ({ accuracy }: Told): boolean => (accuracy ?? 0) <= NEARBY_METERS;

/** Whether a position is precise. If its accuracy is unknown, the phone may be anywhere. */
export const isPrecise = (fix: Told): boolean => fix.accuracy !== null && !isVague(fix);
