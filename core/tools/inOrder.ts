/**
 * For answers that may overtake each other. An answer counts unless the one to a later request has
 * already been used. Unlike with `createNewest`, a slow connection still brings answers while new
 * requests are sent.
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
