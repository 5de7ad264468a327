// The tables of a saved page as the formula engine and the charts read and write them.
import type { ChartIO } from '#shared/charts/table/read-table.ts';
import { LINKED_VALUE_ATTR } from '#shared/documents/linked/markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { GridIO } from '#shared/sheets/grid/grid-io.ts';
import { SHEET_HEAD_ATTR, SPACER_ATTR } from '#shared/sheets/grid-attrs.ts';
import { raisedFigures } from '#shared/text/raised-figures.ts';
import { type AnyNode, type Element, isEl, textOf } from '../source/page-tree.ts';
import type { PatchableHtml } from '../source/patchable-html.ts';

/** What makes a whole text bold or red stays around another one. */
const FORMATTED = new Set('b strong i em u s span font mark sub sup code'.split(' '));

/** `rewriting` hears each cell that is given another text, with the one that it has had. */
export function treeGridIO(
  page: PatchableHtml,
  rewriting: (cell: Element, before: string) => void = () => {},
): GridIO<Element, Element, Element> {
  return {
    rows: (table) => tableRows(table).map(cellsOf),
    text: countedText,
    attr: (element, name) => page.attr(element, name),
    writeText(cell, text) {
      const before = page.text(cell);
      if (before === text) return false;
      rewriting(cell, before);
      page.setChildren(textHolder(cell), [text]);
      return true;
    },
    setAttr(element, name, value) {
      if (page.attr(element, name) !== value) page.setAttr(element, name, value);
    },
    removeAttr(element, name) {
      if (page.attr(element, name) !== null) page.removeAttr(element, name);
    },
    hiddenRows: (table) =>
      new Set(tableRows(table).flatMap((row, at) => (row.attribs.hidden === undefined ? [] : at))),
    lang: languageAt,
    col: columnAt,
  };
}

/** A figure that was raised behind others is no digit of theirs. */
function countedText(cell: AnyNode): string {
  if (!('children' in cell)) return textOf(cell);
  return cell.children.reduce((before, node) => {
    const words = countedText(node);
    const isRaised = isEl(node) && node.name === 'sup' && /\d\s*$/.test(before);
    return before + ((isRaised && raisedFigures(words.trim())) || words);
  }, '');
}

export function treeChartIO(page: PatchableHtml): ChartIO<Element, Element, Element> {
  return {
    sections(table) {
      const rows = (name: string) =>
        elementChildren(table)
          .filter((section) => section.name === name)
          .flatMap(rowsOf);
      return { head: rows('thead'), body: rows('tbody'), foot: rows('tfoot'), loose: rowsOf(table) };
    },
    cells: cellsOf,
    text: countedText,
    attr: (element, name) => page.attr(element, name),
    lang: languageAt,
  };
}

/** As they are read: the head, then the body, then the foot, wherever they stand. */
export function tableRows(table: Element): Element[] {
  const parts: Record<'thead' | 'tbody' | 'tfoot', Element[]> = { thead: [], tbody: [], tfoot: [] };
  for (const child of elementChildren(table)) {
    if (child.name === 'tr' && !isDrawn(child)) parts.tbody.push(child);
    else if (child.name in parts) parts[child.name as keyof typeof parts].push(...rowsOf(child));
  }
  return [...parts.thead, ...parts.tbody, ...parts.tfoot];
}

export function elementChildren(element: AnyNode): Element[] {
  return 'children' in element ? element.children.filter(isEl) : [];
}

/** The language that the element stands in. */
export function languageAt(element: Element): string {
  for (let at: AnyNode | null = element; at; at = at.parent)
    if (isEl(at) && at.attribs.lang !== undefined) return at.attribs.lang;
  return '';
}

/** What the whole text of an element stands in: itself, or what marks all of it. */
export function textHolder(element: Element): Element {
  let holder = element;
  for (;;) {
    const [only, ...more] = holder.children;
    const isMarked = isEl(only) && (FORMATTED.has(only.name) || only.attribs[LINKED_VALUE_ATTR] !== undefined);
    if (!isMarked || more.length > 0) return holder;
    holder = only;
  }
}

function rowsOf(section: Element): Element[] {
  return elementChildren(section).filter((row) => row.name === 'tr' && !isDrawn(row));
}

function cellsOf(row: Element): Element[] {
  return elementChildren(row).filter((cell) => (cell.name === 'td' || cell.name === 'th') && !isDrawn(cell));
}

/** What an editor has drawn around the table, in pages that were saved with it. */
function isDrawn({ attribs }: Element): boolean {
  return [OVERLAY_ATTR, SHEET_HEAD_ATTR, SPACER_ATTR].some((name) => attribs[name] !== undefined);
}

function columnAt(table: Element, index: number): Element | null {
  const columns = elementChildren(table).find(({ name }) => name === 'colgroup');
  let left = index;
  for (const column of columns ? elementChildren(columns) : []) {
    left -= Math.max(1, Number.parseInt(column.attribs.span ?? '', 10) || 1);
    if (left < 0) return column;
  }
  return null;
}
