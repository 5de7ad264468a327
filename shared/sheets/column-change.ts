// The cells of a long sheet have no ids. Where others have put in columns, or taken some out, what the rows say tells which these were.

/** What the cells of one row say, and what they said before. */
export type RowPair = readonly [old: readonly string[], now: readonly string[]];

/** Enough rows to tell one column from the next. */
export const ROWS_COMPARED = 40;

/**
 * Names for the columns as they stood, and as they stand now: what has stayed has the same one in both. Nothing has come or gone while the
 * rows don't agree: some are just being put together.
 */
export function namedColumns(rows: readonly RowPair[]): [then: string[], now: string[]] {
  const [old, now] = rows[0] ?? [[], []];
  const then = old.map((_, c) => `${c}`);
  if (rows.some((row) => row[0].length !== old.length || row[1].length !== now.length)) return [then, then];
  const places = placesNow(rows, old.length, now.length);
  return [then, now.map((_, c) => (places.has(c) ? then[places.get(c)!]! : `new ${c}`))];
}

/** Answers where a column stands now; -1 when it has gone. Behind the last one, the next ones go on. */
export function columnsBetween(rows: readonly RowPair[]): (column: number) => number {
  const [then, now] = namedColumns(rows);
  return (column) => (column < then.length ? now.indexOf(then[column]!) : column + now.length - then.length);
}

/** By the places of the columns, where they stood. Of two that nothing tells apart, the first one has come or gone. */
function placesNow(rows: readonly RowPair[], before: number, after: number): Map<number, number> {
  const places = new Map<number, number>();
  const isSame = (was: number, is: number) => rows.every(([old, now]) => old[was] === now[is]);
  let [was, is, start] = [before, after, 0];
  while (was && is && isSame(was - 1, is - 1)) places.set(--is, --was);
  while (start < Math.min(was, is) && isSame(start, start)) places.set(start, start++);
  const [old, now] = [was - start, is - start];
  if (!old || !now) return places;
  const alike = Array.from({ length: old }, (_, one) =>
    Array.from({ length: now }, (_, other) => likeness(rows, start + one, start + other)),
  );
  /** How much is alike, at best, of the first ones of both. */
  const best = Array.from({ length: old + 1 }, () => new Array<number>(now + 1).fill(0));
  for (let one = 1; one <= old; one++)
    for (let other = 1; other <= now; other++)
      best[one]![other] = Math.max(
        best[one - 1]![other]!,
        best[one]![other - 1]!,
        best[one - 1]![other - 1]! + alike[one - 1]![other - 1]!,
      );
  for (let [one, other] = [old, now]; one && other; ) {
    const most = best[one]![other]!;
    if (most === best[one - 1]![other - 1]! + alike[one - 1]![other - 1]!)
      places.set(start + --other, start + --one);
    else if (most === best[one - 1]![other]) one--;
    else other--;
  }
  return places;
}

/** The same words say most. What was worked out anew is still no empty column. */
function likeness(rows: readonly RowPair[], was: number, is: number): number {
  return rows.reduce((sum, [old, now]) => {
    const [one, other] = [old[was], now[is]];
    return sum + (one && one === other ? SAME_WORDS : !one === !other ? 1 : 0);
  }, 0);
}

const SAME_WORDS = 100;
