/**
 * The style of something that a finger moves sideways. Without it, browsers hold back the last move
 * and deliver it with the next touch, and computers go back to the last page.
 */
export const movedSideways = { touchAction: 'pan-y pinch-zoom' } as object;
