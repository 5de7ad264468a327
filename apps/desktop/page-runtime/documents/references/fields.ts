/**
 * Fields in the text of a document: the number of a figure or table, and the page on which something stands. Their words
 * follow the document. Numbers are saved as soon as they have changed; pages, which end elsewhere on each screen, only along
 * with what the person writes.
 *
 *   see figure <span data-lx-field="number-of" data-lx-ref="map">2</span>
 */
import {
  CAPTION_ATTR,
  DOC_TAB_ATTR,
  FIELD_ATTR,
  FIELD_REF_ATTR,
  FLOWS_ATTR,
  PAGE_GAP_ATTR,
} from '#shared/documents/document-markup.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { onChildrenChanged } from '../../core/hygiene/page-watch.ts';
import { buildFormatChangeOp } from '../../core/identity/element-operations.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { emitOperation } from '../../core/operations/emit-operation.ts';
import { typing } from '../../editing/session/live-typing.ts';
import { afterOthers, comesFromOthers, watchOthers } from './others-changes.ts';

/** Fills the fields that tell the number of a figure or table, and tells the shell of those that were wrong. */
export function fillNumberOfFields(): void {
  const fields = areTheirs ? [] : fieldsOf('number-of');
  if (!fields.length) return;
  const numbers = captionNumbers();
  const changed = fields.flatMap((field) => {
    const target = targetOf(field);
    const number = target && (numbers.get(target) ?? numbers.get(target.querySelector(CAPTION)!));
    const text = number ? String(number) : '';
    return field.textContent === text ? [] : [{ field, text, before: field.innerHTML }];
  });
  if (!changed.length) return;
  const change = () => {
    for (const { field, text } of changed) field.textContent = text;
  };
  if (typing) typing.passOver(change);
  else change();
  const told = __EDITOR_READONLY ? [] : changed.filter(({ field }) => !isOverlayElement(field));
  for (const { field, before } of told) emitOperation(buildFormatChangeOp(field, before));
  const elements = told.map(({ field }) => field);
  if (elements[0]) sendContentChanged(buildCssSelector(elements[0]), { elements, machine: true });
}

/** Follows figures and tables that come, go or move, and references to them; started once, when the paper is first opened for writing. */
export function watchCaptions(): void {
  if (followsCaptions) return;
  followsCaptions = true;
  watchOthers();
  onChildrenChanged((records) => {
    // Looking at each paragraph of a whole book would take longer than numbering it.
    if (records.length <= MANY && !records.some(concernsNumbers)) return;
    areTheirs = comesFromOthers();
    if (areTheirs) lookAtTheirs();
    else fillSoon();
  });
  fillSoon();
}

/** Fills all fields that depend on the layout. Runs after every one. */
export function fillPageOfFields(): void {
  fillNumberOfFields();
  write(pagesFor(fieldsOf('page-of')));
}

/** Fills the page numbers of an element that its caller reports. */
export function fillPagesIn(el: Element): void {
  for (const [field, text] of pagesFor(fieldsOf('page-of', el))) field.textContent = text;
}

/** Once the grids of a page have been worked out anew, what is told about them is, too. */
export const fillDocFields = fillPageOfFields;

/** The number of every caption, counted in each tab by kind, also under the figure or table around it. */
export function captionNumbers(): Map<Element, number> {
  const numbers = new Map<Element, number>();
  for (const tab of document.querySelectorAll(`[${DOC_TAB_ATTR}]`)) {
    const counts: Record<string, number> = {};
    for (const caption of tab.querySelectorAll(CAPTION)) {
      const kind = caption.getAttribute(CAPTION_ATTR)!;
      if ((kind !== 'figure' && kind !== 'table') || isOverlayElement(caption)) continue;
      counts[kind] = (counts[kind] ?? 0) + 1;
      numbers.set(caption, counts[kind]);
      const around = caption.parentElement?.closest('figure, table');
      if (around && tab.contains(around)) numbers.set(around, counts[kind]);
    }
  }
  return numbers;
}

const CAPTION = `figcaption[${CAPTION_ATTR}]`;
const NUMBER_FIELD = `[${FIELD_ATTR}="number-of"]`;
const MANY = 200;

let followsCaptions = false;
/** Somebody else has moved a caption, and numbers the references. */
let areTheirs = false;
const lookAtTheirs = afterOthers(() => {
  areTheirs = false;
  fillNumberOfFields();
});
let filling: ReturnType<typeof setTimeout> | undefined;

/** Once what moves them is done. */
function fillSoon(): void {
  clearTimeout(filling);
  filling = setTimeout(fillNumberOfFields);
}

/** Two people's windows may have written a number at once. */
function concernsNumbers({ target, addedNodes, removedNodes }: MutationRecord): boolean {
  return (
    (target instanceof Element && target.matches(NUMBER_FIELD)) ||
    [...addedNodes, ...removedNodes].some(
      (node) =>
        node instanceof Element &&
        !isOverlayElement(node) &&
        (node.matches(`${CAPTION}, ${NUMBER_FIELD}`) || !!node.querySelector(`${CAPTION}, ${NUMBER_FIELD}`)),
    )
  );
}

type Words = readonly [field: Element, text: string];

function pagesFor(fields: readonly Element[]): Words[] {
  if (!fields.length) return [];
  const pageOf = pageFinder();
  return fields.flatMap((field): Words[] => {
    const target = targetOf(field);
    // Nothing is known about the pages of a tab that is not shown in pages.
    if (target?.closest(`[${FLOWS_ATTR}]`)) return [];
    if (target && !target.getClientRects().length && isInHiddenTab(target)) return [];
    return [[field, target ? String(pageOf(target)) : '']];
  });
}

function fieldsOf(kind: string, place: ParentNode = document): Element[] {
  return [...place.querySelectorAll(`[${FIELD_ATTR}="${kind}"][${FIELD_REF_ATTR}]`)];
}

function targetOf(field: Element): Element | null {
  const id = field.getAttribute(FIELD_REF_ATTR);
  return id ? document.getElementById(id) : null;
}

function isInHiddenTab(target: Element): boolean {
  const tab = target.closest(`[${DOC_TAB_ATTR}]`);
  return tab !== null && getComputedStyle(tab).display === 'none';
}

/** Gaps stand in the order of the pages, so the last one before an element is found by halves. */
function pageFinder(): (target: Element) => number {
  const gaps = [...document.querySelectorAll(`[${PAGE_GAP_ATTR}]`)];
  const tops = new Map<Element, number>();
  const topOf = (gap: Element) => {
    const known = tops.get(gap) ?? gap.getBoundingClientRect().top;
    tops.set(gap, known);
    return known;
  };
  return (target) => {
    let before = firstWhere(
      gaps,
      (gap) =>
        !(gap.compareDocumentPosition(target) & Node.DOCUMENT_POSITION_FOLLOWING) || gap.contains(target),
    );
    // The gap of a page that ends inside a paragraph stands before it, though its first lines are above.
    const top = before ? target.getBoundingClientRect().top : 0;
    while (before && topOf(gaps[before - 1]!) > top + 1 && getComputedStyle(gaps[before - 1]!).float !== 'none')
      before--;
    return before + 1;
  };
}

/** The words leave the frame with what is typed next, and not by themselves. */
function write(words: readonly Words[]): void {
  const changed = words.filter(([field, text]) => field.textContent !== text);
  if (!changed.length) return;
  typing?.forget();
  for (const [field, text] of changed) field.textContent = text;
  typing?.prepare();
}
