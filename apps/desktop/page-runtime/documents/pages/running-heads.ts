/**
 * The header and the footer of a tab. Each is saved once, in the tab, and stands in the margin of its first or last page;
 * every other page shows a copy. The number of a page is a field:
 *
 *   <footer data-lx-doc-footer><p><span data-lx-field="page">1</span></p></footer>
 */
import {
  DOC_FOOTER_ATTR,
  DOC_HEADER_ATTR,
  DOC_TAB_ATTR,
  FIELD_ATTR,
  FIRST_PAGE_DIFFERENT_ATTR,
  FOOTER_ROOM_ATTR,
  HEADER_ROOM_ATTR,
  PAGE_COUNT_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  PAGE_NUMBERING_ATTR,
  RUNNING_ATTR,
} from '#shared/documents/document-markup.ts';
import { headRoom } from '#shared/documents/dom/head-room.ts';
import { docPageLabel } from '#shared/documents/page-label.ts';
import { OVERLAY_ATTR, RUNTIME_ATTR_PREFIX, SHOWN_NUMBER_ATTR } from '#shared/page/editor-marks.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { placesIn } from './text-units.ts';

/** How many pages come before the tab's first one in its numbering. */
export function docPageOffset(tab: Element): number {
  if (restarts(tab)) return 0;
  let total = 0;
  for (const sibling of tab.parentElement?.children ?? []) {
    if (sibling === tab) break;
    if (!sibling.hasAttribute(DOC_TAB_ATTR)) continue;
    if (restarts(sibling)) total = 0;
    total += Number(sibling.getAttribute(PAGE_COUNT_ATTR)) || 1;
  }
  return total;
}

export interface StoredHeads {
  header: HTMLElement | null;
  footer: HTMLElement | null;
}

/** In a long tab, looking for them takes a while. */
export function headsOf(tab: Element): StoredHeads {
  return { header: storedHead(tab, 'header'), footer: storedHead(tab, 'footer') };
}

/** Puts the footer of the page that ends at a gap, and the header of the next one, into the gap. */
export function paintRunning(
  gap: HTMLElement,
  tab: HTMLElement,
  page: number,
  total: number,
  { header, footer }: StoredHeads = headsOf(tab),
): void {
  for (const old of gap.querySelectorAll(`[${RUNNING_ATTR}]`)) old.remove();
  const isBare = page === 1 && tab.hasAttribute(FIRST_PAGE_DIFFERENT_ATTR);
  if (footer && !isBare) gap.append(runningCopy(footer, 'footer', tab, page, total));
  if (header) gap.append(runningCopy(header, 'header', tab, page + 1, total));
}

/** The same for a gap that shows them already, but stands behind another page now. */
export function paintRunningNumbers(gap: HTMLElement, tab: HTMLElement, page: number, total: number): void {
  paintPageFields(gap.querySelector(`[${RUNNING_ATTR}="footer"]`), tab, page, total);
  paintPageFields(gap.querySelector(`[${RUNNING_ATTR}="header"]`), tab, page + 1, total);
}

/** Writes the page numbers inside an element that shows page `page` of the tab's `total`. */
export function paintPageFields(host: Element | null, tab: Element, page: number, total: number): void {
  eachNumber(host, tab, page, total, (field, label) => {
    field.textContent = label;
  });
}

/** The stored header stands on the first page, the footer on the last. Their own text stays as it is saved. */
export function paintStoredHeads(tab: HTMLElement, total: number, { header, footer } = headsOf(tab)): void {
  const show = (field: Element, label: string) => {
    if (field.getAttribute(SHOWN_NUMBER_ATTR) !== label) field.setAttribute(SHOWN_NUMBER_ATTR, label);
  };
  eachNumber(header, tab, 1, total, show);
  eachNumber(footer, tab, total, total, show);
}

export function storedHead(tab: Element, which: 'header' | 'footer'): HTMLElement | null {
  const attribute = which === 'header' ? DOC_HEADER_ATTR : DOC_FOOTER_ATTR;
  return tab.querySelector<HTMLElement>(`[${attribute}]:not([${RUNNING_ATTR}])`);
}

/** Where they don't fit into the margins, these grow on every page of the tab. Answers whether they have. */
export function makeRoomForHeads(tab: HTMLElement): boolean {
  const { paddingLeft, minHeight } = getComputedStyle(tab);
  const [margin, sheet] = [paddingLeft, minHeight].map((length) => Number.parseFloat(length) || 0);
  const { header, footer } = headsOf(tab);
  const { long } = placesIn(tab);
  const rooms = [
    [HEADER_ROOM_ATTR, header],
    [FOOTER_ROOM_ATTR, footer],
  ] as const;
  const changed = rooms.filter(([attribute, head]) => {
    const room = sheet ? headRoom(head, margin!, sheet!, long) : margin!;
    const wanted = room > margin! ? `${room}px` : null;
    if (tab.getAttribute(attribute) === wanted) return false;
    if (wanted) tab.setAttribute(attribute, wanted);
    else tab.removeAttribute(attribute);
    return true;
  });
  return changed.length > 0;
}

/** What the copies of a tab look like: while this stays the same, they need not be made again. */
export function headsKey(tab: HTMLElement, { header, footer }: StoredHeads): string {
  // What the editor notes on them isn't copied, and changes with every page more.
  const heads = [header, footer].map((head) => head?.outerHTML.replaceAll(NOTED, '') ?? '');
  const settings = [PAGE_NUMBER_FORMAT_ATTR, FIRST_PAGE_DIFFERENT_ATTR].map((name) => tab.getAttribute(name));
  return [...heads, ...settings, docPageOffset(tab)].join('|');
}

export const NOTED = new RegExp(` ${RUNTIME_ATTR_PREFIX}[\\w-]+="[^"]*"`, 'g');

function restarts(tab: Element): boolean {
  return tab.getAttribute(PAGE_NUMBERING_ATTR) === 'restart';
}

function eachNumber(
  host: Element | null,
  tab: Element,
  page: number,
  total: number,
  write: (field: Element, label: string) => void,
): void {
  const fields = host?.querySelectorAll(`[${FIELD_ATTR}="page"], [${FIELD_ATTR}="pages"]`);
  if (!fields?.length) return;
  const format = tab.getAttribute(PAGE_NUMBER_FORMAT_ATTR);
  const offset = docPageOffset(tab);
  for (const field of fields) {
    const number = field.getAttribute(FIELD_ATTR) === 'page' ? page : total;
    write(field, docPageLabel(offset + number, format));
  }
}

/** A copy without ids, and without what the runtime has drawn. */
export function bareCopy<T extends HTMLElement>(head: T): T {
  const copy = head.cloneNode(true) as T;
  for (const el of [copy, ...copy.querySelectorAll('*')]) {
    for (const name of ['id', SHOWN_NUMBER_ATTR, ...ELEMENT_ID_ATTRS]) el.removeAttribute(name);
    if (isOverlayElement(el)) el.remove();
  }
  return copy;
}

function runningCopy(
  head: HTMLElement,
  which: 'header' | 'footer',
  tab: Element,
  page: number,
  total: number,
): HTMLElement {
  const copy = bareCopy(head);
  copy.setAttribute(RUNNING_ATTR, which);
  copy.setAttribute(OVERLAY_ATTR, 'doc-running');
  copy.setAttribute('contenteditable', 'false');
  copy.setAttribute('aria-hidden', 'true');
  paintPageFields(copy, tab, page, total);
  return copy;
}
