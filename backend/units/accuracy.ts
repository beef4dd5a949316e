/** Metres. */
const TRUSTED_METERS = 65;

/** Metres; unknown on some phones. */
interface Told {
  accuracy: number | null;
}

/** A place that is told so vaguely decides nothing. */
export const isVague = ({ accuracy }: Told): boolean => (accuracy ?? 0) > TRUSTED_METERS;

/** A phone that doesn't tell how well it knows its place may be anywhere. */
export const isPrecise = (fix: Told): boolean => fix.accuracy !== null && !isVague(fix);
