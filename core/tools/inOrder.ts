/**
 * For answers about the same thing that may overtake each other: one counts unless the answer to a later
 * question has been taken already. Unlike `createNewest`, a slow line still gets answers while new
 * questions go out.
 *
 *     const isNews = answers.ask();
 *     const answer = await read('/…');
 *     if (isNews()) show(answer);
 */
export function createInOrder() {
  let asked = 0;
  let taken = 0;
  return {
    ask() {
      asked += 1;
      const own = asked;
      return () => {
        if (own <= taken) return false;
        taken = own;
        return true;
      };
    },
  };
}
