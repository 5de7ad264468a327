// What was right before stands a little further up. How well a file fits the ask still says the most.

/** How often something was the right answer, and how often it wasn't. */
export interface Tally {
  yes: number;
  no: number;
}

/** The most by which learning changes a score, as a part of it. */
const MOST = 0.1;

/** From -1, never the right one, to 1. A single answer says half of it. */
export function leanOf(tallies: readonly Tally[]): number {
  const whole = tallies.reduce((sum, { yes, no }) => sum + (yes - no) / (yes + no + 1), 0);
  return Math.max(-1, Math.min(1, whole));
}

/** `rows` come with the best first, also where their scores say otherwise. */
export function inLearnedOrder<Row extends { score?: number }>(
  rows: readonly Row[],
  lean: (row: Row) => number,
): Row[] {
  let least = Infinity;
  const weighed = rows.map((row) => {
    least = Math.min(least, row.score ?? 0);
    return { row, weight: least * (1 + MOST * lean(row)) };
  });
  return weighed.toSorted((a, b) => b.weight - a.weight).map(({ row }) => row);
}
