/**
 * How many results to keep. With only one, two open screens would replace each other's result and
 * render forever.
 */
const KEPT = 4;

/**
 * Keeps the last results of `derive` by their arguments. A screen's state changes every second, but
 * the values that come from a journey only have to be calculated again when the journey changes.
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
