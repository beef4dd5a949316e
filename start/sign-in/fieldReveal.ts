/** A vertical range of the scrolled content. */
export interface Lane {
  top: number;
  height: number;
}

/** The scroll offset that makes the whole field visible, or null when it already is. */
export function revealOffset(field: Lane, seen: Lane): number | null {
  const isAbove = field.top < seen.top + 12;
  const isBelow = field.top + field.height > seen.top + seen.height - 16;
  return isAbove || isBelow ? Math.max(0, field.top - 12) : null;
}
