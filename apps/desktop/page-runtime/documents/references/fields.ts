/**
 * Fields in the text of a document: the number of a figure or table, and the page on which something stands. Their words
 * follow the document; they are saved only along with what the person writes.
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
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { typing } from '../../editing/session/live-typing.ts';

/** Fills the fields that tell the number of a figure or table. */
export function fillNumberOfFields(): void {
  const fields = fieldsOf('number-of');
  if (!fields.length) return;
  const numbers = captionNumbers();
  write(
    fields.map((field) => {
      const target = targetOf(field);
      const number = target && (numbers.get(target) ?? numbers.get(target.querySelector(CAPTION)!));
      return [field, number ? String(number) : ''];
    }),
  );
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
