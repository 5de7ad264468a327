/**
 * Puts the lines of a suggestion into the page where the person writes. Whoever calls it holds the undo step
 * (`asOneStep`), so that what goes along with the words is taken back with them.
 */
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { hasMarks, lineText, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { typeText } from '../../editing/keys/typed-text.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { isBlank } from '../../editing/session/text-hosts.ts';
import type { Autocomplete, Surface } from '../asking/state.ts';
import type { SpecialMaker } from '../placing/line-nodes.ts';
import { tableNode } from '../placing/line-nodes.ts';
import { landAsOneStep } from '../placing/one-step.ts';
import { placeSuggestion } from '../placing/place-suggestion.ts';
import { blockOf, plainText } from '../reading/caret-text.ts';
import { insertPlain } from './plain-words.ts';
import { authoredBefore } from './restated.ts';

/** Runs a change of the page as the instance's own: its listeners pass it over. Answers whether the page changed. */
export function asOneStep(partner: Autocomplete, change: () => void): boolean {
  const { state } = partner;
  const wasApplying = state.applying;
  state.applying = true;
  try {
    return landAsOneStep('Suggestion', change);
  } finally {
    state.applying = wasApplying;
  }
}

export interface Landed {
  block: HTMLElement;
  surface: Surface;
  make?: SpecialMaker;
}

/** Lands the lines at the caret, which is in the block. */
export function landLines(partner: Autocomplete, lines: readonly SuggestionLine[], at: Landed): void {
  const { state, host } = partner;
  state.insertedCard = false;
  const selection = getSelection();
  if (!selection?.rangeCount || !lines.length) return;
  const [first, ...rest] = lines;
  if (suggestingAs !== null) {
    if (first!.kind === 'text') typeText(lineText(first!));
    return;
  }
  if (appendRowsToTableAbove(at.block, lines)) {
    host.blocksInserted();
    return;
  }
  const { block } = at;
  if (block.matches(KEEPS_ITS_LINES)) {
    insertByCommands(lines);
    return;
  }
  let placed = lines;
  if (first!.kind === 'text' && !first!.runs.some((run) => hasMarks(run) || run.math !== undefined)) {
    const text = lineText(first!);
    if (text) insertPlain(text);
    placed = [{ kind: 'text', runs: [] }, ...rest];
  } else if (first!.kind === 'text') openEmptyLine(block, selection);
  if (placed.length === 1 && !placed[0]!.runs.length && placed[0]!.kind === 'text') return;

  const range = selection.getRangeAt(0);
  const made = placeSuggestion(selection, range, placed, lineAt(block, range), at.make);
  if (!made.length) return;
  state.insertedCard = made.some((el) => el.hasAttribute(PENDING_ATTR));
  dropEmptyLine(block, partner.host.editingHost());
  host.blocksInserted();
  if (state.insertedCard) host.pendingChanged?.();
}

/** A space that was typed ahead of a full stop goes. Answers nothing: the caret stays where the words will land. */
export function closeSpaceBefore(lines: readonly SuggestionLine[]): void {
  const [first] = lines;
  const hugs = /^fr/i.test(document.documentElement.lang) ? /^[.,)]/ : /^[.,;:!?)]/;
  if (first?.kind !== 'text' || !hugs.test(lineText(first))) return;
  const selection = getSelection();
  const text = selection?.anchorNode;
  if (!selection?.isCollapsed || !(text instanceof Text)) return;
  const spaces =
    /[\p{L}\p{N}]([ \u00A0]+)$/u.exec(text.data.slice(0, selection.anchorOffset))?.[1]?.length ?? 0;
  // The browser's own deletion takes a letter where the page doesn't draw the space.
  if (spaces) text.deleteData(selection.anchorOffset - spaces, spaces);
}

/** A table that is suggested right below one with the same columns is more of its rows. */
export function appendRowsToTableAbove(block: HTMLElement, lines: readonly SuggestionLine[]): boolean {
  const said = lines.filter((line) => line.kind === 'table' || lineText(line).trim());
  const [line] = said;
  if (said.length !== 1 || line?.kind !== 'table' || !block.isConnected || !isBlank(block)) return false;
  if (block.querySelector('img, picture, svg, video, iframe, table, input')) return false;
  const above = authoredBefore(block);
  const table = (
    above?.localName === 'table' ? above : above?.lastElementChild?.closest('table, :has(table)')
  ) as HTMLElement | null | undefined;
  const existing = table?.localName === 'table' ? table : table?.querySelector('table');
  const rows =
    existing && [...existing.querySelectorAll('tr')].filter((row) => row.closest('table') === existing);
  if (!existing || !rows?.length) return false;
  const width = rows.at(-1)!.children.length;
  const added = [...(line.rows ?? [])];
  if (line.head) {
    const heads = [...rows[0]!.children];
    const texts =
      added.shift()?.map((cell) =>
        cell
          .map(({ text }) => text)
          .join('')
          .trim(),
      ) ?? [];
    const isSame =
      heads.length === texts.length &&
      heads.every((cell, at) => cell.localName === 'th' && plainText(cell.textContent).trim() === texts[at]);
    if (!isSame) return false;
  }
  if (!added.length || added.some((row) => row.length !== width)) return false;
  const made = tableNode(document, { ...line, rows: added, head: false });
  const bodies = [...existing.children].filter(({ localName }) => localName === 'tbody');
  const body = bodies.at(-1) ?? existing;
  const last = [...made.querySelectorAll('tr')];
  const like = rows.at(-1)!;
  for (const row of last) copyLook(like, row);
  body.append(...last);
  const cell = last.at(-1)!.lastElementChild!;
  getSelection()?.selectAllChildren(cell);
  getSelection()?.collapseToEnd();
  return true;
}

/** Writes the lines as a person would: for places beside which no block can stand. */
export function insertByCommands(lines: readonly SuggestionLine[]): void {
  for (const [at, line] of lines.entries()) {
    if (at > 0) document.execCommand('insertParagraph');
    const isItem = line.kind === 'ul' || line.kind === 'ol';
    if (isItem && !elementOf(getSelection()?.anchorNode)?.closest('li'))
      document.execCommand(line.kind === 'ol' ? 'insertOrderedList' : 'insertUnorderedList');
    const text = lineText({ ...line, kind: 'text' });
    if (text) insertPlain(text);
  }
}

const KEEPS_ITS_LINES = 'td, th, caption, figcaption, dt, dd';

/** The block in which the caret is after a landing. */
export function blockAtCaret(partner: Autocomplete, fallback: HTMLElement): HTMLElement {
  const host = partner.host.editingHost();
  const node = getSelection()?.anchorNode;
  if (!node) return fallback;
  const cell = elementOf(node)?.closest<HTMLElement>('p, h1, h2, h3, h4, h5, h6, li, blockquote, td, th');
  if (cell?.matches('td, th')) return cell;
  if (host?.contains(fallback) && host.contains(node)) return blockOf(node, host);
  return cell ?? fallback;
}

/** New rows look like the one above them. */
function copyLook(like: Element, row: Element): void {
  for (const name of ['class', 'style']) {
    const own = like.getAttribute(name);
    if (own) row.setAttribute(name, own);
    [...row.children].forEach((cell, at) => {
      const value = like.children[at]?.localName === 'td' && like.children[at].getAttribute(name);
      if (value) cell.setAttribute(name, value);
    });
  }
}

/** The break that holds an empty line open would stay behind the words. */
function openEmptyLine(block: HTMLElement, selection: Selection): void {
  if (!isBlank(block) || block.querySelector(':scope > :not(br)')) return;
  block.replaceChildren();
  selection.collapse(block, 0);
}

/** Blocks land behind a whole block: in a list item with a list inside, behind the item. */
function lineAt(block: HTMLElement, range: Range): HTMLElement {
  return block.isConnected ? block : (elementOf(range.startContainer)?.closest<HTMLElement>('p, li') ?? block);
}

/** The empty line in which the person waited gives its place to what landed. */
function dropEmptyLine(block: HTMLElement, host: HTMLElement | null): void {
  if (!block.isConnected || block === host || !host?.contains(block) || !isBlank(block)) return;
  if (!block.matches('p, h1, h2, h3, h4, h5, h6, li') || block.querySelector(':scope > :not(br)')) return;
  const list = block.localName === 'li' ? block.parentElement : null;
  block.remove();
  if (list && !list.childElementCount) list.remove();
}
