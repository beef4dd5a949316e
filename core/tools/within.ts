/**
 * The answer when it comes in time; else a failure with this message. What was asked goes on, and its
 * late answer is dropped.
 */
export function within<T>(ms: number, answer: Promise<T>, tooLate = 'No answer in time.') {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(tooLate)), ms);
  });
  return Promise.race([answer, limit]).finally(() => clearTimeout(timer));
}
