/** Builds what the lines of a suggestion say: as elements of the page, or as the ghost that shows them before. */
import type { InlineRun, SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { emptyEquation, equationNode, showFormula } from '../../editing/clipboard/live-equation.ts';

/** Makes the element that a special line asks for; nothing leaves the line out. */
export type SpecialMaker = (line: SuggestionLine) => HTMLElement | null | undefined;

export function runNode(doc: Document, run: InlineRun, heading = false, preview = false): Node {
  let node: Node =
    run.math === undefined ? doc.createTextNode(run.text) : formulaNode(doc, run.math, false, preview);
  const wrap = (tag: string) => {
    const el = doc.createElement(tag);
    el.append(node);
    node = el;
    return el;
  };
  if (run.i) wrap('em');
  if (run.b || heading) wrap('strong');
  if (run.s) wrap('s');
  if (run.u) wrap('u');
  if (run.href && preview) wrap('span').style.textDecoration = 'underline';
  else if (run.href) {
    const link = wrap('a') as HTMLAnchorElement;
    link.setAttribute('href', run.href);
    link.target = '_blank';
    link.rel = 'noopener noreferrer';
  }
  if (run.color || run.bg) {
    const tint = wrap('span');
    if (run.color) tint.style.color = run.color;
    if (run.bg) tint.style.backgroundColor = run.bg;
    if (preview) tint.className = 'ac-tint';
  }
  return node;
}

/** An element without words gets a line break, so that a caret can stand in it. */
export function runsInto(
  el: HTMLElement,
  runs: readonly InlineRun[],
  heading = false,
  preview = false,
): HTMLElement {
  el.append(...runs.map((run) => runNode(el.ownerDocument, run, heading, preview)));
  if (!runs.length && !preview) el.append(el.ownerDocument.createElement('br'));
  return el;
}

export function tableNode(doc: Document, line: SuggestionLine, preview = false): HTMLTableElement {
  const table = doc.createElement('table');
  if (preview) table.className = 'ac-table';
  else {
    table.setAttribute('data-lx-object', '');
    table.setAttribute('data-lx-element', 'table');
  }
  const rowOf = (cells: readonly InlineRun[][], tag: 'th' | 'td') => {
    const row = doc.createElement('tr');
    row.append(...cells.map((cell) => runsInto(doc.createElement(tag), cell, false, preview)));
    return row;
  };
  const rows = [...(line.rows ?? [])];
  if (line.head && rows.length) {
    const head = doc.createElement('thead');
    head.append(rowOf(rows.shift()!, 'th'));
    table.append(head);
  }
  const body = doc.createElement('tbody');
  body.append(...rows.map((cells) => rowOf(cells, 'td')));
  table.append(body);
  return table;
}

export function formulaNode(doc: Document, tex: string, display: boolean, preview = false): HTMLElement {
  if (!preview) return tex ? equationNode(doc, tex, display) : emptyEquation(doc, display);
  const shown = doc.createElement(display ? 'div' : 'span');
  shown.className = display ? 'ac-math ac-math-block' : 'ac-math';
  showFormula(shown, tex, display);
  return shown;
}

/** The element of a line that stands by itself: anything but a list item. Null leaves the line out. */
export function blockNode(doc: Document, line: SuggestionLine, make?: SpecialMaker): HTMLElement | null {
  if (line.kind === 'special') return make?.(line) ?? null;
  if (line.kind === 'table') return line.rows?.length ? tableNode(doc, line) : null;
  if (line.kind === 'math') return formulaNode(doc, line.tex ?? '', true);
  if (line.kind === 'text' && !line.runs.length) return null;
  return runsInto(doc.createElement(tagOf(line)), line.runs);
}

export function tagOf(line: SuggestionLine): string {
  if (line.kind === 'h') return `h${Math.min(6, Math.max(1, line.level ?? 2))}`;
  return BLOCK_TAG[line.kind] ?? 'p';
}

const BLOCK_TAG: Partial<Record<SuggestionLine['kind'], string>> = { quote: 'blockquote', callout: 'aside' };

/** The lines as blocks for a box, not yet in the page. */
export function renderBlocks(
  doc: Document,
  lines: readonly SuggestionLine[],
  make?: SpecialMaker,
): HTMLElement[] {
  const blocks: HTMLElement[] = [];
  let list: HTMLElement | null = null;
  for (const line of lines) {
    if (line.kind === 'ul' || line.kind === 'ol') {
      const item = runsInto(doc.createElement('li'), line.runs);
      const above = list?.lastElementChild;
      if (line.sub && above) {
        choicesIn(above, line.sub).append(item);
        continue;
      }
      if (list?.localName !== line.kind) blocks.push((list = listFor(doc, line)));
      list.append(item);
      continue;
    }
    list = null;
    const block = blockNode(doc, line, make);
    if (block) blocks.push(block);
  }
  return blocks;
}

export function listFor(doc: Document, line: SuggestionLine): HTMLElement {
  const list = doc.createElement(line.kind);
  if (line.sub) list.setAttribute('type', line.sub);
  return list;
}

/** The list of an item's lettered items. `building` is what will stand in the item, when that isn't in it yet. */
export function choicesIn(item: Element, type: 'a' | 'A', building?: Element[]): HTMLOListElement {
  const last = building ? building.at(-1) : item.lastElementChild;
  if (last?.localName === 'ol' && last.getAttribute('type') === type) return last as HTMLOListElement;
  const list = item.ownerDocument.createElement('ol');
  list.setAttribute('type', type);
  if (building) building.push(list);
  else item.append(list);
  return list;
}
