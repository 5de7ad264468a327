/**
 * In a page whose own scripts draw, what stands there isn't all somebody's words. So what the shell is told is kept here until it has heard
 * of it: what the person has made of a version is that version with these operations.
 */
import type { OtherPage } from '#shared/page/dom/carried-change.ts';
import { carryOperation, type ElementsById } from '#shared/page/dom/carried-operation.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { EditOp, ElementReplaceOp } from '#shared/page/edit-operation.ts';
import { drawsItself } from '../frame/drawing-scripts.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { BODY } from './element-keys.ts';
import { lastReport, wasHeard } from './report-stamp.ts';

/** The next report tells of it. */
export function keepUntilHeard(op: EditOp): void {
  unheard.push({ report: lastReport() + 1, op });
  // They are on their way for a moment only.
  if (unheard.length > MOST_KEPT) unheard.shift();
}

/** The next report tells of the element as it is: it is the person's with all in it. */
export function keepElement(el: Element): void {
  if (drawsItself()) keepUntilHeard(replacing(el, opOuterHTML(el)));
}

/** The operation that makes of an element what it is now. `before` is what was shown there. */
export function replacing(el: Element, now: string, before?: string): ElementReplaceOp {
  const [newOuterHTML, shownBefore] = [now, before].map((html) => html && stripTransientEditorChrome(html));
  const op = { type: 'elementReplace', elementId: elementIdOf(el) ?? BODY, timestamp: Date.now() } as const;
  return { ...op, newOuterHTML: newOuterHTML!, ...(shownBefore ? { shownBefore } : {}) };
}

/** The shell's page holds what it had heard by then. */
export function forgetHeard(ack: string | null | undefined): void {
  unheard = unheard.filter(({ report }) => !wasHeard(report, ack));
}

/** Makes the others in a version of the page, after which the shell hears of them anew. Answers the elements that are different now. */
export function takeUnheard(page: Document, ids: ElementsById): Set<Element> {
  const changed = new Set<Element>();
  const left: OtherPage['left'] = new Map();
  for (const { op } of unheard) {
    for (const el of carryOperation(op, page, ids.find, left) ?? []) {
      ids.note(el);
      changed.add(el);
    }
  }
  unheard = [];
  return changed;
}

let unheard: { report: number; op: EditOp }[] = [];

const MOST_KEPT = 200;
