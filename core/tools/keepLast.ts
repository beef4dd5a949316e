/**
 * Keeps the last answer while the arguments are the same ones: the screen's state changes every second,
 * and what is derived from a journey only with the journey.
 */
export function keepLast<Args extends readonly unknown[], Result>(
  derive: (...args: Args) => Result,
): (...args: Args) => Result {
  let last: { args: Args; result: Result } | null = null;
  return (...args) => {
    if (!last || args.some((each, index) => !Object.is(each, last?.args[index]))) {
      last = { args, result: derive(...args) };
    }
    return last.result;
  };
}
