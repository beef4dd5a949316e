let holders = 0;

/** Whether a driver has the operation open with somebody assigned or aboard: no notice may cover or close it. */
export const isOperationHeld = () => holders > 0;

/** Keeps the operation in front until the returned function is called. */
export function holdOperation(): () => void {
  holders += 1;
  return () => {
    holders -= 1;
  };
}
