/** Puts the lines of a suggestion into the page: the first goes on in the caret's line, the others become blocks behind it. */
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import type { InlineRun, SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { blockNode, choicesIn, listFor, runNode, runsInto, type SpecialMaker } from './line-nodes.ts';
import { matchPrevious } from './match-previous.ts';

/** Places all lines, and signature lines beside each other; the caret goes to the end. Answers the blocks made. */
export function placeSuggestion(
  selection: Selection,
  range: Range,
  lines: readonly SuggestionLine[],
  host: HTMLElement,
  make?: SpecialMaker,
): HTMLElement[] {
  const made = placeAfterHost(selection, range, lines, host, make);
  groupSignatures(made);
  const last = made.findLast((el) => el.isConnected && !el.matches(NO_WORDS));
  if (last) {
    const lines = last.querySelectorAll('li, td, th');
    selection.selectAllChildren(lines[lines.length - 1] ?? last);
    selection.collapseToEnd();
  }
  return made;
}

/** Puts the runs at the range, with the caret behind them. Null for no runs. */
export function placeInline(selection: Selection, range: Range, runs: readonly InlineRun[]): Range | null {
  if (!runs.length) return null;
  const doc = range.startContainer.ownerDocument!;
  const words = doc.createDocumentFragment();
  words.append(...runs.map((run) => runNode(doc, run)));
  const last = words.lastChild!;
  range.insertNode(words);
  const caret = doc.createRange();
  caret.setStartAfter(last);
  caret.collapse(true);
  selection.removeAllRanges();
  selection.addRange(caret);
  return caret;
}

export function placeAfterHost(
  selection: Selection,
  range: Range,
  lines: readonly SuggestionLine[],
  host: HTMLElement,
  make?: SpecialMaker,
): HTMLElement[] {
  const doc = host.ownerDocument;
  const [first] = lines;
  const isGoingOn = first?.kind === 'text';
  if (isGoingOn) placeInline(selection, range, first.runs);

  const made: HTMLElement[] = [];
  let anchor: Element = host;
  /** The caret's list item, or one that was placed behind it. */
  let inHostList = host.localName === 'li';
  /** The list that this placement made last, while nothing stands behind it. */
  let list: HTMLElement | null = null;
  let item: Element | null = inHostList ? host : null;
  const put = (el: HTMLElement) => {
    // A host that is a box or a document holds its blocks itself.
    if (anchor === host && host.matches(HOLDS_BLOCKS)) host.append(el);
    else anchor.after(el);
    anchor = el;
    made.push(el);
  };
  for (const line of isGoingOn ? lines.slice(1) : lines) {
    if (line.kind === 'ul' || line.kind === 'ol') {
      const next = runsInto(doc.createElement('li'), line.runs);
      if (line.sub && item) {
        choicesIn(item, line.sub).append(next);
        continue;
      }
      item = next;
      if (inHostList) put(next);
      else {
        if (list?.localName !== line.kind) put((list = listFor(doc, line)));
        list.append(next);
      }
      continue;
    }
    const block = blockNode(doc, line, make);
    if (!block) continue;
    list = null;
    item = null;
    if (inHostList) {
      anchor = anchor.closest('ul, ol') ?? anchor;
      inHostList = false;
    }
    put(block);
  }
  for (const el of made) {
    if (el.hasAttribute(PENDING_ATTR)) continue;
    matchPrevious(el);
    for (const child of el.querySelectorAll(':scope > li')) matchPrevious(child);
  }
  return made;
}

/** Lines to sign that follow each other stand side by side. */
export function groupSignatures(placed: readonly Element[]): void {
  const seen = new Set<Element>();
  for (const el of placed) {
    if (!el.matches(SIGNATURE) || !el.isConnected || seen.has(el)) continue;
    if (el.parentElement?.closest('[data-lx-doc-columns]')) continue;
    const run: HTMLElement[] = [];
    for (let at: Node | null = el; at; at = at.nextSibling) {
      if (at instanceof Text && !at.data.trim()) continue;
      if (!(at instanceof HTMLElement) || !at.matches(SIGNATURE)) break;
      run.push(at);
      seen.add(at);
    }
    if (run.length < 2) continue;
    const columns = el.ownerDocument.createElement('div');
    columns.setAttribute('data-lx-doc-columns', run.length === 3 ? '3' : '2');
    columns.setAttribute('style', 'margin-top:28px');
    el.before(columns);
    columns.append(...run);
    for (const line of run) line.style.marginTop = '0';
  }
}

const SIGNATURE = 'figure[data-lx-signature]';
const HOLDS_BLOCKS = `${DOC_TAB}, [data-lumivex-box]:not(p, h1, h2, h3, h4, h5, h6, li)`;
const NO_WORDS = `[${PENDING_ATTR}], figure, [data-lx-equation], [data-lx-object]:not(table)`;
