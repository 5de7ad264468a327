// What a sheet grows by, below its data and beside it, is numbered. Several people may write there at once, and each window makes the same row or
// column by itself: it has the same number for all, also where one of them hasn't heard yet of what a colleague has put in further up.

/** The next one behind the greatest that is there. What was put in between has no number. */
export function nextNumber(start: string, ids: readonly (string | null)[]): number {
  return ids.reduce((next, id) => {
    const number = id?.startsWith(start) ? id.slice(start.length) : '';
    return NUMBER.test(number) ? Math.max(next, Number(number) + 1) : next;
  }, 0);
}

/** With more digits, it is the name of a column. */
const NUMBER = /^\d{1,6}$/;
