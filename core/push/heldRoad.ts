let holders = 0;

/** A driver's road with somebody assigned or aboard: no notice covers or closes it. */
export const isRoadHeld = () => holders > 0;

/** Returns the way to let it go. */
export function holdRoad(): () => void {
  holders += 1;
  return () => {
    holders -= 1;
  };
}
