// Letters or digits, a plus, letters or digits, a comma: what geocoders put before a place.
const LEADING_PLUS_CODE = /^[a-z\d]{4,8}\+[a-z\d]{2,4},\s*/i;

/** A place as a driver would say it. */
export function placeLabel(label: unknown, nothing = 'Punto Kelto'): string {
  return (
    String(label ?? '')
      .trim()
      .replace(LEADING_PLUS_CODE, '') || nothing
  );
}
