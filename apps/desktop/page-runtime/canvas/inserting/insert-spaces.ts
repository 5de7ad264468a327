/**
 * Into which part of the page something new goes: the slide or grid around what the person works on, else the one that
 * they look at.
 */
import {
  type EditorProfile,
  getVisualContract,
  VISUAL_CONTRACT_ATTR,
} from '#shared/page/format/visual-contracts.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import type { LayoutContext } from '../../core/neighbours/canvas.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { ON_STAGE_ATTR } from '../deck-shell.ts';
import { coordinateOwnerFor, isCoordinateContainer } from '../layout/coordinate-owner.ts';
import { closedDrawingAround, contractProfileFor, layoutContextFor } from '../layout-contexts.ts';

/** A rectangle in the window where the next new object goes, while somebody sets it. */
export type InsertRect = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom' | 'width' | 'height'>;

export let __lxInsertRectHint: InsertRect | null = null;

/** The slide for which an insertion was asked, and where it was in the window then. Another one may be shown by now. */
export interface InsertSlide {
  el: HTMLElement;
  around: DOMRect;
  /** Nobody waits for it. */
  isLate?: boolean;
}

export let insertSlide: InsertSlide | null = null;

/** What the insertion places by itself goes to the rectangle, and onto the slide. */
export function insertingAt(
  rect: InsertRect | null,
  insert: () => void,
  slide: InsertSlide | null = null,
): void {
  __lxInsertRectHint = rect;
  insertSlide = slide;
  try {
    insert();
  } finally {
    __lxInsertRectHint = null;
    insertSlide = null;
  }
}

/**
 * The insertion goes to a slide that has left the stage: nobody's caret or selection is there. Or it comes late, and the person has
 * begun to write since.
 */
export function insertsOutOfSight(): boolean {
  if (!insertSlide) return false;
  return (insertSlide.isLate && editingElement !== null) || !insertSlide.el.getClientRects().length;
}

/** The part of the page to which an element belongs: itself, when objects are placed in it. */
export function insertSpaceFor(el: Element): LayoutContext | null {
  const own = contextInside(el);
  if (own) return own;
  const context = layoutContextFor(el);
  // Between two slides of a deck nothing is placed.
  return context && (!context.markered || context.container.matches(context.profile.container))
    ? context
    : null;
}

/** The layout of what stands directly in an element. */
export function contextInside(el: Element): LayoutContext | null {
  const child = [...el.children].find((each) => each instanceof HTMLElement && !isOverlayElement(each));
  const context = child && layoutContextFor(child);
  if (context?.container === el && isSpace(context)) return context;
  const root = el.closest(`[${VISUAL_CONTRACT_ATTR}]`);
  const profile = getVisualContract(root?.getAttribute(VISUAL_CONTRACT_ATTR))?.editorProfile;
  return profile && el.matches(profile.container)
    ? { profile, container: el as HTMLElement, markered: true }
    : null;
}

/** Ornaments hold nothing of the person's, and a closed drawing is one thing. */
export function isDecorativeSpace(container: Element): boolean {
  return container.closest('[aria-hidden="true"]') !== null || closedDrawingAround(container) !== null;
}

/** The slide or other canvas to which a new object goes. */
export function canvasInsertTarget(): HTMLElement | null {
  if (insertSlide) return insertSlide.el;
  const around = spaceAround(worksOn(), ({ profile }) => profile.coordinate === 'absolute-percent');
  if (around) return around;
  const staged = onStage();
  if (!staged) return null;
  const context = contextInside(staged) ?? layoutContextFor(staged);
  if (context?.profile.coordinate === 'absolute-percent') return context.container;
  return staged.hasAttribute('data-lumivex-slide') ? staged : null;
}

/** The part of a laid out page to which an insertion goes. */
export function contractInsertTarget(): HTMLElement | null {
  if (insertSlide) return insertSlide.el;
  const hint = __lxInsertRectHint;
  if (hint) {
    const under = spaceAround(document.elementFromPoint(Math.max(1, hint.left), Math.max(1, hint.top)));
    if (under) return under;
  }
  return spaceAround(worksOn()) ?? onStage() ?? nearestSpace();
}

/** Whether an insertion goes to the caret now. */
export function insertLandsAtCaret(): boolean {
  const el = editingElement;
  if (el && !contractProfileFor(el) && !coordinateOwnerFor(el) && !isCoordinateContainer(el)) return true;
  if (!docShellOn) return false;
  const target = contractInsertTarget();
  return (target && (contextInside(target) ?? layoutContextFor(target)))?.profile.insert?.target === 'caret';
}

/** Marks an element as an object of a page of this kind, when a mark is what makes one. */
export function stampContractUnit(el: Element, profile: EditorProfile): void {
  const [, mark] = /^\[([\w-]+)\]$/.exec(profile.element) ?? [];
  if (mark && !el.hasAttribute(mark)) el.setAttribute(mark, '');
}

const MOST_LEVELS = 14;

/** Between two slides of a deck nothing is placed. */
function isSpace({ markered, container, profile }: LayoutContext): boolean {
  return !markered || container.matches(profile.container);
}

function worksOn(): Element | null {
  return editingElement ?? selectedElement;
}

function onStage(): HTMLElement | null {
  return document.querySelector<HTMLElement>(`[${ON_STAGE_ATTR}]`);
}

function spaceAround(
  start: Element | null,
  isWanted: (space: LayoutContext) => boolean = () => true,
): HTMLElement | null {
  let at = start;
  for (let level = 0; at && at !== document.body && level < MOST_LEVELS; level++, at = at.parentElement) {
    const space = insertSpaceFor(at);
    if (space && isWanted(space) && !isDecorativeSpace(space.container)) return space.container;
  }
  return null;
}

/** The one nearest to the middle of the window. */
function nearestSpace(): HTMLElement | null {
  const middle = innerHeight / 2;
  let [nearest, least]: [HTMLElement | null, number] = [null, Number.POSITIVE_INFINITY];
  for (const el of document.querySelectorAll<HTMLElement>('section, div, main')) {
    if (!el.firstElementChild || !contextInside(el) || isDecorativeSpace(el)) continue;
    const { top, bottom, height } = el.getBoundingClientRect();
    const distance = Math.max(top - middle, 0, middle - bottom);
    if (!height || distance >= least) continue;
    [nearest, least] = [el, distance];
    if (!distance) break;
  }
  return nearest;
}
