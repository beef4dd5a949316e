/** Metres. */
const TRUSTED_METERS = 65;
/** The vaguest position with which a browser may run a day. */
const NEARBY_METERS = 100;

/** Metres; unknown on some phones. */
interface Told {
  accuracy: number | null;
}

/** Whether a place is told too vaguely to decide anything but what happens within hundreds of metres. */
export const isVague = ({ accuracy }: Told): boolean => (accuracy ?? 0) > TRUSTED_METERS;

/** Enough to tell whether a vehicle is near a stop, or at the end of its line. */
export const tellsNearby = ({ accuracy }: Told): boolean => (accuracy ?? 0) <= NEARBY_METERS;

/** A phone that doesn't tell how well it knows its place may be anywhere. */
export const isPrecise = (fix: Told): boolean => fix.accuracy !== null && !isVague(fix);
