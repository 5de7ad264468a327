// How far two words are apart, in letters added, left out, mistaken or swapped with their neighbour. Only a band of the
// table is worked out, for nobody asks about words that are far apart.

// Three rows of the table, kept between calls.
let rows = new Int32Array(96);

/** The distance when it is at most `max`, else `max` + 1. */
export function editDistance(a: string, b: string, max: number): number {
  const far = max + 1;
  if (Math.abs(a.length - b.length) > max) return far;
  const width = b.length + 1;
  if (rows.length < 3 * width) rows = new Int32Array(6 * width);
  // Offsets of the row before the last, the last and the current one.
  let [older, last, current] = [0, width, 2 * width];
  for (let j = 0; j < width; j++) rows[last + j] = Math.min(j, far);
  for (let i = 1; i <= a.length; i++) {
    const from = Math.max(1, i - max);
    const to = Math.min(b.length, i + max);
    rows[current] = Math.min(i, far);
    if (from > 1) rows[current + from - 1] = far;
    let least = rows[current]!;
    for (let j = from; j <= to; j++) {
      const same = a[i - 1] === b[j - 1];
      let cell = Math.min(
        rows[last + j - 1]! + (same ? 0 : 1),
        rows[last + j]! + 1,
        rows[current + j - 1]! + 1,
      );
      if (i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]) {
        cell = Math.min(cell, rows[older + j - 2]! + 1);
      }
      cell = Math.min(cell, far);
      rows[current + j] = cell;
      least = Math.min(least, cell);
    }
    if (to < b.length) rows[current + to + 1] = far;
    if (least > max) return far;
    [older, last, current] = [last, current, older];
  }
  return rows[last + b.length]!;
}
