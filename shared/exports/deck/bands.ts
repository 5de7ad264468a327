// Which strips of a page become its slides.
import type { Band, Composition, CutCandidate } from './composition.ts';
import { FORBIDDEN, penaltyForBoundary } from './cut-penalty.ts';
import { planPanes, type ScoredCut } from './panes.ts';
import { CANVAS_H_PX, MAX_SLIDES } from './slide-size.ts';

export type Cuttable = Pick<Composition, 'deckBands' | 'docHeight' | 'breaks'>;

const MAX_PANES = 60;

/** A deck's own slides; of any other page the panes that it is cut into. At most `MAX_SLIDES`. */
export function planBands({ deckBands, docHeight, breaks }: Cuttable): Band[] {
  if (deckBands.length)
    return deckBands.slice(0, MAX_SLIDES).map(({ top, height }) => ({ top, height: paneHeight(height) }));
  const end = Math.max(docHeight, 1);
  const starts = planPanes(scored(breaks), { paneHeight: CANVAS_H_PX, docHeight: end, maxPanes: MAX_PANES });
  return starts
    .slice(0, MAX_SLIDES)
    .map((top, pane) => ({ top, height: paneHeight((starts[pane + 1] ?? end) - top) }));
}

/**
 * How much of a long page its slides can hold. Beyond it the plan would have to cut the whole page apart, line by line.
 */
export function heightInReach({ docHeight, breaks }: Omit<Cuttable, 'deckBands'>): number {
  const starts = planPanes(scored(breaks), { paneHeight: CANVAS_H_PX, docHeight });
  return starts[MAX_PANES] ?? docHeight;
}

function paneHeight(height: number): number {
  return Math.min(Math.max(height, 1), CANVAS_H_PX);
}

function scored(breaks: readonly CutCandidate[]): ScoredCut[] {
  return breaks
    .map((cut) => ({ y: cut.y, penalty: penaltyForBoundary(cut) }))
    .filter(({ penalty }) => penalty !== FORBIDDEN);
}
