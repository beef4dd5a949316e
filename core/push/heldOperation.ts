let holders = 0;

/**
 * True while a driver has the operation screen open with a passenger assigned or aboard. No
 * notification may cover or close it then.
 */
export const isOperationHeld = () => holders > 0;

/** Keeps the operation screen in front until the returned function is called. */
export function holdOperation(): () => void {
  holders += 1;
  return () => {
    holders -= 1;
  };
}
