// A plus code such as "7R3X+2M, ", which geocoders put before a place.
const LEADING_PLUS_CODE = /^[a-z\d]{4,8}\+[a-z\d]{2,4},\s*/i;

/** The name of a place, without its plus code. */
export function placeLabel(label: unknown, nothing = 'Punto Kelto'): string {
  return (
    String(label ?? '')
      .trim()
      .replace(LEADING_PLUS_CODE, '') || nothing
  );
}
