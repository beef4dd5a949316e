/**
 * Returns the answer if it comes in time, or else rejects with this message. The request itself
 * isn't cancelled, but its late answer is ignored.
 */
export function within<T>(ms: number, answer: Promise<T>, tooLate = 'No answer in time.') {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(tooLate)), ms);
  });
  return Promise.race([answer, limit]).finally(() => clearTimeout(timer));
}
