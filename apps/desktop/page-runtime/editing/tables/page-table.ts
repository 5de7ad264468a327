/** New tables and dividers, and the block behind which something new goes. */
import { FORM_GROUP_CLASS } from '#shared/documents/form-markup.ts';
import { EDITABLE_TAGS } from '../../core/hover/text-block.ts';
import { appendToText } from '../session/text-hosts.ts';

const CELL_STYLE =
  'border:1px solid rgba(128,128,128,.35);border:1px solid color-mix(in srgb, currentColor 22%, transparent)' +
  ';padding:.65em .85em;text-align:start;vertical-align:top;min-width:4em';
const HEAD_STYLE = `${CELL_STYLE};font-weight:600;background:rgba(128,128,128,.08);background:color-mix(in srgb, currentColor 6%, transparent)`;
const TABLE_STYLE = 'width:100%;border-collapse:collapse;margin:1.5em 0;font:inherit;color:inherit';

/** The first row is the heading. At most 20 rows and 10 columns, at least one of each. */
export function buildPageTable(doc: Document, rows = 3, columns = 3): HTMLTableElement {
  const rowCount = clamp(rows, 20);
  const columnCount = clamp(columns, 10);
  const row = (tag: 'th' | 'td') => {
    const line = doc.createElement('tr');
    for (let i = 0; i < columnCount; i++) {
      const cell = doc.createElement(tag);
      cell.setAttribute('style', tag === 'th' ? HEAD_STYLE : CELL_STYLE);
      cell.append(doc.createElement('br'));
      line.append(cell);
    }
    return line;
  };
  const table = doc.createElement('table');
  table.setAttribute('style', TABLE_STYLE);
  const head = doc.createElement('thead');
  head.append(row('th'));
  const body = doc.createElement('tbody');
  for (let i = 1; i < rowCount; i++) body.append(row('td'));
  table.append(head, body);
  return table;
}

export function buildPageDivider(doc: Document): HTMLHRElement {
  return doc.createElement('hr');
}

/** The block around a node behind which a new one goes; null where there is none. */
export function blockAnchorFor(
  node: Node | null,
  isChrome: (el: Element) => boolean = () => false,
): HTMLElement | null {
  let at = (node instanceof Element ? node : (node?.parentElement ?? null)) as HTMLElement | null;
  while (at && isChrome(at)) at = at.parentElement;
  if (!at || at.matches(PAGE_ROOTS)) return null;
  // A question of a form and its field are one, and so are a picture or film and its caption.
  at = at.closest<HTMLElement>(`.${FORM_GROUP_CLASS}`) ?? at.closest('figure') ?? at;
  const table = at.closest('table');
  const row = table ? null : at.closest('li');
  if (table) at = table;
  else if (row?.parentElement?.matches('ul, ol')) at = row.parentElement;
  const text = at.closest<HTMLElement>(TEXT_BLOCKS);
  if (text && !text.matches(PAGE_ROOTS)) at = text;
  while (at && !at.matches(PAGE_ROOTS) && isInline(at)) at = at.parentElement;
  return at && !at.matches(PAGE_ROOTS) ? at : null;
}

/** Without an anchor the block ends the page. */
export function placeAfterBlock(block: HTMLElement, anchor: HTMLElement | null, page: HTMLElement): void {
  if (anchor) anchor.after(block);
  else appendToText(page, block);
}

const PAGE_ROOTS =
  'html, body, main, [data-lx-doc], [data-lx-doc-tab], [data-lx-sheet-tab], [data-lumivex-presentation], [data-lumivex-slide]';
const TEXT_BLOCKS = 'p, h1, h2, h3, h4, h5, h6, blockquote, pre, address';

function isInline(el: Element): boolean {
  const { display } = getComputedStyle(el);
  return (
    display.startsWith('inline') || display === 'contents' || (!display && EDITABLE_TAGS.has(el.localName))
  );
}

function clamp(count: number, most: number): number {
  return Math.min(most, Math.max(1, Math.floor(count) || 1));
}
