/**
 * For what is read again and again: answers may come in another order than they were asked for. Call the result before each question, and
 * what that answers once its answer is here: false when a newer one was taken already.
 */
export function inOrder(): () => () => boolean {
  let asked = 0;
  let taken = 0;
  return () => {
    const mine = ++asked;
    return () => {
      if (mine < taken) return false;
      taken = mine;
      return true;
    };
  };
}
