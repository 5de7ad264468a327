/**
 * Lists as office programs put them on the clipboard: not as lists, but as paragraphs that begin with a typed bullet or
 * number, or as one list for each row. Here they become lists again, with their levels. Numbers of which a text speaks and
 * which no list can count, such as "1.1", stay words.
 */
import { docPageLabel } from '#shared/documents/page-label.ts';
import { listFormatOf, writeListFormat } from './list-looks.ts';

/** Must run while the rows still have the styles and classes that they came with. */
export function rebuildWrittenLists(root: ParentNode): void {
  for (const marker of root.querySelectorAll(MARKER)) {
    const line = marker.closest(NUMBERED);
    if (!line || (line.matches(PARAGRAPH) && !isSpelt(marker))) continue;
    const words = spelt(marker);
    removeWithEmptyWrappers(marker, line);
    if (words) line.prepend(`${words} `);
    line.setAttribute('style', line.getAttribute('style')!.replace(/mso-list:[^;]*;?/i, ''));
  }
  for (const first of root.querySelectorAll(ROW_HOLDERS)) {
    if (!first.parentNode || isPlaced(first, root)) continue;
    if (!isRowHolder(first)) continue;
    const holders = runFrom(first);
    const rows = holders.flatMap((holder) => rowsOf(holder));
    first.before(...listsOf(rows, first.ownerDocument));
    for (const holder of holders) holder.remove();
  }
}

interface WrittenRow {
  /** From 1. */
  level: number;
  ordered: boolean;
  /** The number that it is written with; 0 for none. */
  number: number;
  /** What it counts with, as in a style sheet; empty for figures. */
  format: string;
  /** The sign as it was typed: then the number says where it stands, too. */
  sign?: string;
  content: ChildNode[];
}

const MARKER = '[style*="mso-list:" i][style*="ignore" i]';
const PARAGRAPH = 'p[style*="mso-list:" i], div[style*="mso-list:" i]';
const NUMBERED = `${PARAGRAPH}, :is(h1, h2, h3, h4, h5, h6)[style]`;
const WRAPPER = '.ListContainerWrapper';
const ROW_HOLDERS = `${PARAGRAPH}, ${WRAPPER}`;

/** Lists that were built already hold no such paragraphs, so only what stands in a finished row is passed over. */
function isPlaced(el: Element, root: ParentNode): boolean {
  const row = el.parentElement?.closest('li');
  return row != null && root.contains(row);
}

/** The element and those that follow it without anything between. */
function runFrom(first: Element): Element[] {
  const run = [first];
  for (let next = first.nextSibling; next; next = next.nextSibling) {
    if (next instanceof Text && !next.data.trim()) continue;
    if (!(next instanceof Element) || !isRowHolder(next)) break;
    run.push(next);
  }
  return run;
}

function isRowHolder(el: Element): boolean {
  return el.matches(WRAPPER) || (el.matches(PARAGRAPH) && levelOf(el) > 0);
}

/** 0 for a paragraph that is no row. */
function levelOf(el: Element): number {
  return Number(/mso-list:[^;]*\blevel(\d+)/i.exec(el.getAttribute('style') ?? '')?.[1] ?? 0);
}

/** "1.1", "§ 2" and "Note:" are no places in a list. */
function isSpelt(marker: Element): boolean {
  const sign = spelt(marker).replace(/\s/g, '');
  return /\d|\p{L}{2}/u.test(sign) && countOf(sign) === null;
}

function spelt(marker: Element): string {
  return marker.textContent.replace(/\s+/g, ' ').trim();
}

/** Takes the typed bullet or number out of a paragraph. */
function rowsOf(holder: Element): WrittenRow[] {
  if (holder.matches(WRAPPER)) {
    return [...holder.querySelectorAll('li')].map((row) => ({
      level: Number(row.getAttribute('data-aria-level')) || 1,
      ordered: row.parentElement?.localName === 'ol',
      number: Number(row.parentElement?.getAttribute('start')) || 0,
      format: listFormatOf(row.parentElement!),
      content: [...row.childNodes],
    }));
  }
  const marker = holder.querySelector(MARKER);
  const sign = marker ? spelt(marker).replace(/\s/g, '') : '';
  if (marker) removeWithEmptyWrappers(marker, holder);
  const count = countOf(sign);
  return [
    {
      level: levelOf(holder),
      ordered: count !== null,
      ...(count ?? { number: 0, format: '' }),
      sign,
      content: [...holder.childNodes],
    },
  ];
}

/** What a typed sign counts: "3.", "(c)" or "iii)". Null for bullets, some of which are bare letters. */
function countOf(sign: string): Pick<WrittenRow, 'number' | 'format'> | null {
  const [, figures, letters] = /^\(?(?:(\p{N}+)[.):、]?|(\p{L}+)[.):、])$/u.exec(sign) ?? [];
  if (figures) return { number: Number.parseInt(figures, 10) || 0, format: '' };
  if (!letters) return null;
  if (/^\p{Script=Han}+$/u.test(letters)) return { number: 0, format: '' };
  const lower = letters.toLowerCase();
  const kind = /^[ivx]+$/.test(lower) ? 'roman' : 'alpha';
  const number = numberOf(lower, kind);
  return number === null ? null : { number, format: `${letters === lower ? 'lower' : 'upper'}-${kind}` };
}

/** The bullet stands in a span of its own font. */
function removeWithEmptyWrappers(marker: Element, row: Element): void {
  let outermost = marker;
  while (outermost.parentElement !== row && outermost.parentElement?.textContent === marker.textContent) {
    outermost = outermost.parentElement!;
  }
  outermost.remove();
}

function listsOf(rows: readonly WrittenRow[], doc: Document): Element[] {
  const lists: Element[] = [];
  /** The open list of each level, outermost first, with what its next row has to be. */
  const open: OpenList[] = [];
  for (const row of rows) {
    while (open.length && open.at(-1)!.level > row.level) open.pop();
    const current = open.at(-1);
    if (!current || current.level < row.level || !goesOn(current, row)) {
      if (current?.level === row.level) open.pop();
      const list = doc.createElement(row.ordered ? 'ol' : 'ul');
      if (row.ordered && row.number > 1) list.setAttribute('start', String(row.number));
      writeListFormat(list, row.format);
      const holder = open.at(-1)?.list.lastElementChild;
      if (holder) holder.append(list);
      else lists.push(list);
      open.push({ list, level: row.level, format: row.format, next: row.number || 1 });
    }
    const item = doc.createElement('li');
    item.append(...row.content);
    open.at(-1)!.list.append(item);
    open.at(-1)!.next++;
  }
  return lists;
}

interface OpenList {
  list: Element;
  level: number;
  format: string;
  next: number;
}

/** "i" follows "h" where letters count, and otherwise it is a Roman one. */
function goesOn({ list, format, next }: OpenList, row: WrittenRow): boolean {
  if (row.ordered !== (list.localName === 'ol')) return false;
  if (!row.ordered || !row.sign || !row.number) return format === row.format;
  return labelOf(next, format) === row.sign.replace(/[^\p{L}\p{N}]/gu, '');
}

function labelOf(number: number, format: string): string {
  const label = docPageLabel(number, format.split('-')[1]);
  return format.startsWith('upper') ? label.toUpperCase() : label;
}

/** Null for a word. Lists of more rows aren't counted in letters. */
function numberOf(label: string, kind: string): number | null {
  for (let number = 1; number <= 100; number++) if (docPageLabel(number, kind) === label) return number;
  return null;
}
