/**
 * Puts the lines of a suggestion into the page where the person writes. Whoever calls it holds the undo step
 * (`asOneStep`), so that what goes along with the words is taken back with them.
 */
import { PENDING_ATTR } from '#shared/page/making/pending-block.ts';
import { hasMarks, lineText, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { typeText } from '../../editing/keys/typed-text.ts';
import { suggestingAs } from '../../editing/review/suggestions.ts';
import { isBlank } from '../../editing/session/text-hosts.ts';
import type { Autocomplete, Surface } from '../asking/state.ts';
import { BOX, SLIDE } from '../boxes/geometry.ts';
import { createPendingElement } from '../pending/placeholder.ts';
import type { SpecialMaker } from '../placing/line-nodes.ts';
import { landAsOneStep } from '../placing/one-step.ts';
import { placeSuggestion } from '../placing/place-suggestion.ts';
import { blockOf } from '../reading/caret-text.ts';
import { pendingOptions } from './cards.ts';
import { appendRowsToTableAbove } from './more-rows.ts';
import { insertPlain } from './plain-words.ts';
import { landOnSlide, slideBlockBox } from './slide-blocks.ts';
import { growSlideBox } from './slide-room.ts';

/** Runs a change of the page as the instance's own: its listeners pass it over. Answers whether the page changed. */
export function asOneStep(partner: Autocomplete, change: () => void): boolean {
  const { state } = partner;
  const wasApplying = state.applying;
  state.applying = true;
  try {
    const changed = landAsOneStep('Suggestion', change);
    writeOn(partner);
    return changed;
  } finally {
    state.applying = wasApplying;
  }
}

/** On a free page each block is written in by itself: the one with the caret now is opened. */
function writeOn({ host }: Autocomplete): void {
  const editing = host.editingHost();
  const selection = getSelection();
  // The line that was open may have given way.
  if (!selection?.anchorNode || editing?.contains(selection.anchorNode)) return;
  host.editAt?.(selection.getRangeAt(0).cloneRange());
  const now = host.editingHost();
  if (now && now !== editing) selectElementForEdit(now);
}

export interface Landed {
  block: HTMLElement;
  surface: Surface;
  make?: SpecialMaker;
}

/** Lands the lines at the caret, which is in the block. Answers the placeholders of elements that are still to be made. */
export function landLines(partner: Autocomplete, lines: readonly SuggestionLine[], at: Landed): HTMLElement[] {
  partner.state.insertedCard = false;
  const [first] = lines;
  if (!first || !getSelection()?.rangeCount) return [];
  if (suggestingAs !== null) {
    if (first.kind === 'text') typeText(lineText(first));
    return [];
  }
  const slide = at.surface === 'deck' ? at.block.closest<HTMLElement>(SLIDE) : null;
  if (slide) return landInBox(partner, lines, at, slide);
  return landBlocks(partner, lines, at);
}

/** Words land in the box, and the first element beside it. */
function landInBox(
  partner: Autocomplete,
  lines: readonly SuggestionLine[],
  at: Landed,
  slide: HTMLElement,
): HTMLElement[] {
  const words = lines.filter(({ kind }) => kind !== 'special');
  const offered = lines.find(({ kind }) => kind === 'special');
  if (words.some((line) => line.kind !== 'text' || line.runs.length)) landBlocks(partner, words, at);
  growSlideBox(partner, at.block);
  const box = offered && slideBlockBox(offered, slide, at.block.closest<HTMLElement>(BOX));
  if (!box) return [];
  landOnSlide(partner, box, slide);
  const cards = [...box.querySelectorAll<HTMLElement>(`[${PENDING_ATTR}]`)];
  partner.state.insertedCard = cards.length > 0;
  return cards;
}

function landBlocks(partner: Autocomplete, lines: readonly SuggestionLine[], at: Landed): HTMLElement[] {
  const { state, host } = partner;
  const selection = getSelection()!;
  const [first, ...rest] = lines;
  if (appendRowsToTableAbove(at.block, lines)) {
    host.blocksInserted();
    return [];
  }
  const { block } = at;
  if (block.matches(KEEPS_ITS_LINES)) {
    insertByCommands(lines.filter(({ kind }) => kind !== 'special'));
    const elements = lines.flatMap((line) => (line.special && (at.make ?? cardFor)(line)) || []);
    block.append(...elements);
    return elements.filter((el) => el.hasAttribute(PENDING_ATTR));
  }
  let placed = lines;
  if (first!.kind === 'text' && !first!.runs.some((run) => hasMarks(run) || run.math !== undefined)) {
    const text = lineText(first!);
    if (text) insertPlain(text);
    placed = [{ kind: 'text', runs: [] }, ...rest];
  } else if (first!.kind === 'text') openEmptyLine(block, selection);
  if (placed.length === 1 && !placed[0]!.runs.length && placed[0]!.kind === 'text') return [];

  const range = selection.getRangeAt(0);
  const made = placeSuggestion(selection, range, placed, lineAt(block, range), at.make ?? cardFor);
  if (!made.length) return [];
  const cards = made.filter((el) => el.hasAttribute(PENDING_ATTR));
  state.insertedCard = cards.length > 0;
  giveUpEmptyLine(block, made.at(-1)!, partner.host.editingHost());
  host.blocksInserted();
  if (cards.length) host.pendingChanged?.();
  return cards;
}

function cardFor(line: SuggestionLine): HTMLElement | null {
  const options = pendingOptions(line);
  return options && createPendingElement(document, options);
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

/** The empty line in which the person waited gives its place to what landed. Below an element they go on writing in it. */
function giveUpEmptyLine(block: HTMLElement, last: HTMLElement, host: HTMLElement | null): void {
  if (!block.isConnected || !host?.contains(block) || !isBlank(block)) return;
  if (!block.matches('p, h1, h2, h3, h4, h5, h6, li') || block.querySelector(':scope > :not(br)')) return;
  const selection = getSelection();
  if (block.localName !== 'li' && selection?.anchorNode && block.contains(selection.anchorNode)) {
    last.after(block);
    selection.collapse(block, 0);
    return;
  }
  const list = block.localName === 'li' ? block.parentElement : null;
  block.remove();
  if (list && !list.childElementCount) list.remove();
}
