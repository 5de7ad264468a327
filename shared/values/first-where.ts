/**
 * Searches by halves a list in which something holds from one place on: answers that place, or the list's length where it never
 * holds. What comes last before it is one place less.
 */
export function firstWhere<T>(list: ArrayLike<T>, holds: (one: T, place: number) => boolean): number {
  let [low, high] = [0, list.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (holds(list[middle]!, middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
