/**
 * Lists as office programs put them on the clipboard: not as lists, but as paragraphs that begin with a typed bullet or
 * number, or as one list for each row. Here they become lists again, with their levels.
 */

/** Must run while the rows still have the styles and classes that they came with. */
export function rebuildWrittenLists(root: ParentNode): void {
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
  content: ChildNode[];
}

const PARAGRAPH = 'p[style*="mso-list:" i], div[style*="mso-list:" i]';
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
  return el.matches(WRAPPER) || levelOf(el) > 0;
}

/** 0 for a paragraph that is no row. */
function levelOf(el: Element): number {
  return Number(/mso-list:[^;]*\blevel(\d+)/i.exec(el.getAttribute('style') ?? '')?.[1] ?? 0);
}

/** Takes the typed bullet or number out of a paragraph. */
function rowsOf(holder: Element): WrittenRow[] {
  if (holder.matches(WRAPPER)) {
    return [...holder.querySelectorAll('li')].map((row) => ({
      level: Number(row.getAttribute('data-aria-level')) || 1,
      ordered: row.parentElement?.localName === 'ol',
      number: Number(row.parentElement?.getAttribute('start')) || 0,
      content: [...row.childNodes],
    }));
  }
  const marker = holder.querySelector('[style*="mso-list:" i][style*="ignore" i]');
  const written = (marker?.textContent ?? '').replace(/\s+/g, '');
  if (marker) removeWithEmptyWrappers(marker, holder);
  return [
    {
      level: levelOf(holder),
      ordered: /^\(?[\p{L}\p{N}]+(?:\.[\p{L}\p{N}]+)*[.):、]$/u.test(written),
      number: Number.parseInt(written.replace('(', ''), 10) || 0,
      content: [...holder.childNodes],
    },
  ];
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
  /** The open list of each level, outermost first. */
  const open: { list: Element; level: number }[] = [];
  for (const row of rows) {
    while (open.length && open.at(-1)!.level > row.level) open.pop();
    const tag = row.ordered ? 'ol' : 'ul';
    const current = open.at(-1);
    if (!current || current.level < row.level || current.list.localName !== tag) {
      if (current?.level === row.level) open.pop();
      const list = doc.createElement(tag);
      if (row.ordered && row.number > 1) list.setAttribute('start', String(row.number));
      const holder = open.at(-1)?.list.lastElementChild;
      if (holder) holder.append(list);
      else lists.push(list);
      open.push({ list, level: row.level });
    }
    const item = doc.createElement('li');
    item.append(...row.content);
    open.at(-1)!.list.append(item);
  }
  return lists;
}
