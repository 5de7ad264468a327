/** So many files may a rule send in a day by itself, at most and if nothing is said. */
const [MOST, USUAL] = [200, 20];

/** A whole number from 1 on; the usual one for what is no number. */
export function clampCap(cap: unknown): number {
  return Number.isFinite(cap) ? Math.min(Math.max(Math.round(cap as number), 1), MOST) : USUAL;
}
