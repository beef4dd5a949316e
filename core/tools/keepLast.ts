/** Two screens that ask in turn must not take each other's answer away: each would be drawn for ever. */
const KEPT = 4;

/**
 * Keeps the last answers, by their arguments: the screen's state changes every second, and what is derived
 * from a journey only with the journey.
 */
export function keepLast<Args extends readonly unknown[], Result>(
  derive: (...args: Args) => Result,
): (...args: Args) => Result {
  let kept: readonly { args: Args; result: Result }[] = [];
  return (...args) => {
    const known = kept.find((each) => args.every((arg, index) => Object.is(arg, each.args[index])));
    if (known) return known.result;
    const result = derive(...args);
    kept = [{ args, result }, ...kept].slice(0, KEPT);
    return result;
  };
}
