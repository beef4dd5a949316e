/**
 * The style of what a finger can move sideways. Otherwise, browsers go back to the last page, or
 * hold back the last move and deliver it with the next touch.
 */
export const movedSideways = { touchAction: 'pan-y' } as object;
