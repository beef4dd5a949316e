/** Where something lies, from the top of the scrolled content. */
export interface Lane {
  top: number;
  height: number;
}

/**
 * The scroll offset that brings a field into the part of the form that is left above the keyboard, or
 * null when it shows whole already.
 */
export function revealOffset(field: Lane, seen: Lane): number | null {
  const isAbove = field.top < seen.top + 12;
  const isBelow = field.top + field.height > seen.top + seen.height - 16;
  return isAbove || isBelow ? Math.max(0, field.top - 12) : null;
}
