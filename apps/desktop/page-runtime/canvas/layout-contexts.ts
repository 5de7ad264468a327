/**
 * Which kind of layout an element stands in: the one that its page declares, or the one that its surroundings look
 * like.
 */
import {
  DRAW_V1,
  type EditorProfile,
  getVisualContract,
  VISUAL_CONTRACT_ATTR,
} from '#shared/page/format/visual-contracts.ts';
import { canvas, type LayoutContext } from '../core/neighbours/canvas.ts';
import { containerScores } from './layout/container-scores.ts';

/** An element looks like a canvas or a grid from this score on. */
export const CONTRACT_SCORE_THRESHOLD = 7;

export function layoutContextFor(el: Element): LayoutContext | null {
  return inferLayoutContext(el);
}

export function contractProfileFor(el: Element): EditorProfile | null {
  return layoutContextFor(el)?.profile ?? null;
}

/** An element never takes its context from a mark on itself: a page's root stands in no layout. */
export function inferLayoutContext(el: Element): LayoutContext | null {
  const parent = el.parentElement;
  if (!parent) return null;
  const root = parent.closest<HTMLElement>(`[${VISUAL_CONTRACT_ATTR}]`);
  const contract = getVisualContract(root?.getAttribute(VISUAL_CONTRACT_ATTR));
  if (!root || !contract) return lookAround(parent);
  const profile = contract.editorProfile;
  return { profile, container: parent.closest<HTMLElement>(profile.container) ?? root, markered: true };
}

/** The tab around an element of a document. What a drawing holds stands where the drawing stands. */
export function docContextFor(el: Element): LayoutContext | null {
  const context = layoutContextFor(closedDrawingAround(el) ?? el);
  return context?.profile.selectionUnit === 'caret' ? context : null;
}

/** A drawing that nobody edits is one object. */
export function closedDrawingAround(el: Element): HTMLElement | null {
  const drawing = el.closest<HTMLElement>(DRAW_V1.editorProfile.container);
  return drawing && drawing !== canvas.drawCanvas() ? drawing : null;
}

const MOST_LEVELS = 12;

function lookAround(from: HTMLElement): LayoutContext | null {
  let at: HTMLElement | null = from;
  for (let level = 0; at && at !== document.body && level < MOST_LEVELS; level++, at = at.parentElement) {
    const scores = containerScores(at);
    if (Math.max(scores.canvas, scores.fluid) < CONTRACT_SCORE_THRESHOLD) continue;
    const contract = getVisualContract(scores.canvas >= scores.fluid ? 'presentation@v1' : 'fluid@v1');
    if (contract) return { profile: contract.editorProfile, container: at, markered: false };
  }
  return null;
}
