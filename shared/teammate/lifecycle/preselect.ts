// Which of the offered files are chosen before the person has looked: only what is likely meant, and nothing private.
import type { OfferCandidate } from '../records/offers.ts';

/** A file that fits the ask's time is taken before a better one that doesn't, if it is among so many first rows. */
const PRESELECT_FIT_WITHIN_ROWS = 5;
/** By so much, a file that fits the ask's time may be worse than the best one and still be taken before it. */
const PRESELECT_FIT_SCORE_GAP = 0.15;

/** Its ref; null where nothing is offered. */
export function preselect(rows: readonly OfferCandidate[]): string | null {
  const ranked = rows.toSorted((a, b) => (b.score ?? 0) - (a.score ?? 0));
  const [best] = ranked;
  if (!best?.checks?.length) return best?.ref ?? null;
  const least = (best.score ?? 0) - PRESELECT_FIT_SCORE_GAP;
  const fitting = ranked
    .slice(1, PRESELECT_FIT_WITHIN_ROWS)
    .find(({ checks, score = 0 }) => !checks?.length && score >= least);
  return (fitting ?? best).ref;
}

/** The refs that are ticked when the list opens. */
export function defaultTicks(
  rows: readonly OfferCandidate[],
  { decided = false }: { decided?: boolean } = {},
): string[] {
  const suggested = rows.filter((row) => row.preselect);
  if (suggested.length) return suggested.filter((row) => !unsafeTick(row)).map(({ ref }) => ref);
  if (decided || rows.some(({ role }) => role)) return [];
  const ref = preselect(rows);
  const row = rows.find((each) => each.ref === ref);
  return row && !unsafeTick(row) ? [row.ref] : [];
}

/** A file in which something private was found goes only when the person ticks it. */
export function unsafeTick({ sensitive }: OfferCandidate): boolean {
  return Boolean(sensitive?.length);
}
