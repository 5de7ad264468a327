/**
 * Copied boxes come onto a slide where the originals stood. When that place is taken they land a little further down and
 * to the right, each time one step more. Lines that join two copied boxes join the copies.
 */

import { authoredChildren } from '#shared/page/dom/authored-tree.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import { ELEMENT_ID_ATTR, ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import {
  assignIdsToDescendants,
  captureEditorIds,
  getOrAssignElementId,
  reuniqueClonedIdentities,
} from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { emitOperations } from '../../core/operations/emit-operation.ts';
import { elementInsertOp, pushComposite } from '../../core/operations/record-edit.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { asLinesThatWereCut, notePasted } from '../../editing/clipboard/cut-lines.ts';
import { idToKeep, linkGoals } from '../../editing/clipboard/document-paste.ts';
import { fetchPastedPictures, mediaIn } from '../../editing/clipboard/pasted-pictures.ts';
import { stackOnTop } from '../arranging/stacking.ts';
import { containersOf, deckActiveIndex, resolveDeckShell } from '../deck-shell.ts';
import { rebindCopiedConnectors, translateEnds } from '../lines/copied-connectors.ts';
import { newGroupIds } from './copied-groups.ts';

/** Percent of the slide. */
export const CASCADE_STEP = 2;
export const MOST_CASCADE_STEPS = 25;

/** What pasting needs to know of element ids and of the runtime's own elements. */
export interface PasteTools {
  /** Attributes that hold an element's id, today's first. */
  idAttrs: readonly string[];
  /** The element's id; one that has none gets one. */
  idOf(el: Element): string;
  assignIds(el: Element): void;
  isOverlay(el: Element): boolean;
}

const TOOLS: PasteTools = {
  idAttrs: ELEMENT_ID_ATTRS,
  idOf: getOrAssignElementId,
  assignIds: assignIdsToDescendants,
  isOverlay: isOverlayElement,
};

/** The slide around what is selected; with nothing selected on a slide, the one that the person looks at. */
export function pasteTargetSlide(): HTMLElement | null {
  // What was selected may have been drawn anew since.
  const selected = [selectedElement, ...multiSelectedElements].find((el) => el?.isConnected);
  const around = selected?.closest<HTMLElement>(SLIDE);
  if (around) return around;
  const shell = resolveDeckShell();
  return shell?.shell.unit === 'slide' ? (containersOf(shell)[deckActiveIndex(shell)] ?? null) : null;
}

/** Answers whether anything was pasted. It is one undo step, and selected afterwards. */
export function pasteOnDeckSlide(markups: readonly string[]): boolean {
  const slide = markups.length ? pasteTargetSlide() : null;
  if (!slide) return false;
  // What was cut may stand on a slide again, which it leaves in the same step.
  const copies = undoManager.together('Paste', () => {
    const pasted = pasteOntoSlide(slide, markups.map(stripTransientEditorChrome), TOOLS);
    const places = authoredChildren(slide);
    const steps = pasted.map((copy) => elementInsertOp(slide, places.indexOf(copy), copy.outerHTML));
    emitOperations(steps);
    const label = pasted.length === 1 ? 'Paste element' : `Paste ${pasted.length} elements`;
    if (steps.length > 0) pushComposite(steps, label);
    return pasted;
  });
  notePasted();
  const [first] = copies;
  if (!first) return false;
  fetchPastedPictures(linkedMedia(copies));
  // The operations have told all of it.
  sendContentChanged(buildCssSelector(slide), { attributeOps: [] });
  documents.connectCopiedForms(copies.flatMap(formsIn));
  if (copies.length === 1) selectElementForEdit(first);
  else setMultiSelectedElements(copies);
  return true;
}

/** Without those that the markup holds itself. */
export function linkedMedia(copies: readonly Element[]): Element[] {
  return mediaIn(copies).filter((el) => !el.matches('img[src^="data:"]'));
}

export function formsIn(copy: Element): HTMLFormElement[] {
  return [...copy.querySelectorAll('form')];
}

/** Answers the copies as they stand on the slide, above its other boxes. */
export function pasteOntoSlide(
  slide: HTMLElement,
  markups: readonly string[],
  tools: PasteTools,
): HTMLElement[] {
  const copies = markups.flatMap((markup) => readBox(markup, tools));
  const [first] = copies;
  if (!first) return [];
  const known = captureEditorIds(copies, tools.idAttrs[0]!);
  const content = document.createDocumentFragment();
  content.append(...copies);
  const keepLines = asLinesThatWereCut(content, null);
  const giveBackIds = holdMovedIds(copies);
  for (const copy of copies) {
    for (const el of [copy, ...copy.querySelectorAll('*')]) {
      for (const name of tools.idAttrs) el.removeAttribute(name);
    }
    reuniqueClonedIdentities(copy);
  }
  giveBackIds();
  keepLines();
  newGroupIds(copies);
  slide.append(...copies);
  stackOnTop(copies);
  const distance = cascadeSteps(slide, first, new Set(copies)) * CASCADE_STEP;
  if (distance) for (const copy of copies) shiftBox(copy, distance);
  rebindCopiedConnectors(copies, known, tools.idOf);
  for (const copy of copies) {
    tools.idOf(copy);
    tools.assignIds(copy);
  }
  return copies;
}

/**
 * What was cut is still what its comments lead to. To be called while the copies have the ids of their originals; answers how to give
 * these back to what has left the page.
 */
export function holdMovedIds(copies: readonly Element[]): () => void {
  const goals = linkGoals();
  const moved = copies
    .flatMap((copy) => [copy, ...copy.querySelectorAll('*')])
    .flatMap((el) => {
      const id = idToKeep(el, goals);
      return id ? [{ el, id }] : [];
    });
  return () => {
    for (const { el, id } of moved) el.setAttribute(ELEMENT_ID_ATTR, id);
  };
}

/** How many places of the cascade are taken before the first free one. */
export function cascadeSteps(slide: Element, first: HTMLElement, copies: ReadonlySet<Element>): number {
  const start = placeOf(first);
  if (!start) return 0;
  const others = [...slide.children].flatMap((el) =>
    copies.has(el) ? [] : (placeOf(el as HTMLElement) ?? []),
  );
  let steps = 0;
  while (
    steps < MOST_CASCADE_STEPS &&
    others.some(
      ({ left, top }) =>
        Math.abs(left - start.left - steps * CASCADE_STEP) <= 0.5 &&
        Math.abs(top - start.top - steps * CASCADE_STEP) <= 0.5,
    )
  )
    steps++;
  return steps;
}

/** Moves a box down and right, in percent of the slide; one that is placed in pixels by ten of them for each. */
export function shiftBox(box: HTMLElement, distance: number): void {
  for (const side of ['left', 'top']) {
    const written = writtenStyle(box, side);
    const number = Number.parseFloat(written);
    if (!Number.isFinite(number)) continue;
    const moved = /%\s*$/.test(written)
      ? `${(number + distance).toFixed(3)}%`
      : `${Math.round(number + distance * PIXELS_PER_PERCENT)}px`;
    writeStyle(box, side, moved);
  }
  if (box.hasAttribute('data-lx-line')) translateEnds(box, distance, distance);
}

const SLIDE = '[data-lumivex-slide]';
const PIXELS_PER_PERCENT = 10;

function readBox(markup: string, { isOverlay }: PasteTools): HTMLElement[] {
  const template = document.createElement('template');
  template.innerHTML = markup;
  const box = template.content.firstElementChild;
  if (!(box instanceof HTMLElement) || box.matches(SLIDE)) return [];
  for (const el of box.querySelectorAll('*')) if (isOverlay(el)) el.remove();
  return [document.adoptNode(box)];
}

/** In the unit of the cascade. */
function placeOf(el: HTMLElement): { left: number; top: number } | null {
  const [left, top] = ['left', 'top'].map((side) => {
    const written = writtenStyle(el, side);
    return Number.parseFloat(written) / (/%\s*$/.test(written) ? 1 : PIXELS_PER_PERCENT);
  }) as [number, number];
  return Number.isFinite(left) && Number.isFinite(top) ? { left, top } : null;
}
