// How much it hurts to cut a page at a place. The least goes first.
import type { CutCandidate } from './composition.ts';

/** What costs this much is never cut. */
export const FORBIDDEN = 1000;

export const PENALTY = {
  SECTION: 0,
  BEFORE_MAJOR_HEADING: 5,
  BEFORE_MINOR_HEADING: 15,
  SIBLING: 30,
  NESTED: 60,
  /** A heading never stands alone at the foot of a slide. */
  AFTER_HEADING: FORBIDDEN,
} as const;

const MOST_DEPTH = 8;

export function penaltyForBoundary(cut: Omit<CutCandidate, 'y'>): number {
  const tag = cut.nextTag.toLowerCase();
  if (cut.afterHeading) return PENALTY.AFTER_HEADING;
  if (cut.betweenSections) return PENALTY.SECTION;
  if (/^h[12]$/.test(tag)) return PENALTY.BEFORE_MAJOR_HEADING;
  if (/^h[3-6]$/.test(tag)) return PENALTY.BEFORE_MINOR_HEADING;
  if (tag === 'section' || tag === 'article') return PENALTY.SECTION;
  const depth = Math.max(cut.depth ?? 0, 0);
  return (depth <= 2 ? PENALTY.SIBLING : PENALTY.NESTED) + Math.min(depth, MOST_DEPTH);
}
