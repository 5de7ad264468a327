/** What the lists of other programs count with, and which of their tasks are done, as the lists of a page say it. */
import { DOC_LIST_FORMATS } from '#shared/page/format/document-values.ts';

/** Must run while the rows still have their boxes. */
export function keepListLooks(root: ParentNode): void {
  for (const list of root.querySelectorAll<HTMLElement>('ol')) writeListFormat(list, listFormatOf(list));
  for (const list of root.querySelectorAll('ul')) {
    const rows = [...list.children].filter((row) => row.localName === 'li');
    const boxes = rows.map(boxOf);
    if (!rows.length || boxes.includes(null)) continue;
    list.setAttribute('data-lx-list', 'check');
    for (const [at, box] of boxes.entries()) {
      if (box!.isTicked) rows[at]!.setAttribute('data-lx-checked', '');
      box!.drawn?.remove();
    }
  }
}

/** Empty for figures. */
export function listFormatOf(list: Element): string {
  const type = list.getAttribute('type') ?? '';
  const row = list.querySelector<HTMLElement>(':scope > li');
  const styled = (list as HTMLElement).style.listStyleType || row?.style.listStyleType || '';
  return TYPES[type] ?? styled.replace('latin', 'alpha');
}

export function writeListFormat(list: Element, format: string): void {
  const isKnown = format !== 'decimal' && (DOC_LIST_FORMATS as readonly string[]).includes(format);
  if (list.localName === 'ol' && isKnown) list.setAttribute('data-lx-list-format', format);
}

const TYPES: Readonly<Record<string, string>> = {
  a: 'lower-alpha',
  A: 'upper-alpha',
  i: 'lower-roman',
  I: 'upper-roman',
};

interface Box {
  isTicked: boolean;
  /** A picture of it, which would stay. */
  drawn: Element | null;
}

/** Null for a row that doesn't begin with one. */
function boxOf(row: Element): Box | null {
  const [first] = row.querySelectorAll<HTMLInputElement>('input, img');
  const isFirst = first !== undefined && !hasWordsBefore(first, row);
  if (row.getAttribute('role') === 'checkbox')
    return { isTicked: row.getAttribute('aria-checked') === 'true', drawn: isFirst ? first : null };
  return isFirst && first.type === 'checkbox' ? { isTicked: first.checked, drawn: null } : null;
}

function hasWordsBefore(el: Element, row: Element): boolean {
  for (let at: Node = el; at !== row; at = at.parentNode!)
    for (let before = at.previousSibling; before; before = before.previousSibling)
      if (before.textContent?.trim()) return true;
  return false;
}
