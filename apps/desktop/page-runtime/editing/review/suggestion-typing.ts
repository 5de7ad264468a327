/**
 * While the person suggests, everything that they type, delete or paste in a document comes through here in the browser's
 * place. It is then posted and undone like typing.
 *
 * An input method can't be kept from writing into the page. What it has written is taken back when it is done, and
 * written again as a suggestion.
 */
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { blocksInRange, nearestListBlock, TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { browserState, hasFormat, type InlineFormat } from '../blocks/inline-format.ts';
import { normalizeDocInlineTags } from '../blocks/inline-tags.ts';
import { offerPastesTo } from '../clipboard/paste-handler.ts';
import { leaveMargins } from '../keys/block-deletes.ts';
import { typing } from '../session/live-typing.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import { sharedEnds } from '../session/text-offsets.ts';
import { typedByRuntime } from '../session/text-session.ts';
import { DELETION, extentFor, insertAt, isAllSuggested, type Place, strike } from './suggestion-edits.ts';
import { keepLineOpen, reportSuggestionsSoon, suggestingAs } from './suggestions.ts';

export function installSuggestionTyping(): void {
  document.addEventListener('beforeinput', onBeforeInput, true);
  document.addEventListener('compositionstart', onComposing, true);
  document.addEventListener('compositionend', onComposed, true);
  // The browser goes on with such a paste, and what it is about to insert arrives here.
  offerPastesTo('suggestions', ({ clipboardData }, host) => {
    return suggestingAs !== null && Boolean(host?.closest(DOC_TAB) && clipboardData?.getData('text/plain'));
  });
}

/**
 * Puts words in the place of a stretch as a suggestion, and the caret behind them. Answers the id of what was struck for
 * them; words that follow later can be given the same.
 */
export function suggestInstead(by: string, stretch: Range, text: string, id?: string | null): string | null {
  const { startContainer, startOffset } = stretch;
  const struck = strike(stretch, by, false);
  const place = struck.caret ?? { node: startContainer, offset: startOffset };
  if (!text) {
    setCaret(place);
    return struck.id;
  }
  const line = elementOf(place.node)?.closest(TEXT_BLOCKS) ?? lineAt(place);
  const holder = line.childNodes.length === 1 && line.firstChild?.nodeName === 'BR' ? line.firstChild : null;
  setCaret(insertAt(holder ? { node: line, offset: 0 } : place, text, by, struck.id ?? id));
  holder?.remove();
  return struck.id;
}

/** Between two blocks there is no line to write in: it gets one. */
function lineAt({ node, offset }: Place): Element {
  const line = document.createElement('p');
  line.append(document.createElement('br'));
  if (node instanceof Text) node.before(line);
  else node.insertBefore(line, node.childNodes[offset] ?? null);
  return line;
}

/** Strikes the selection, when there is one, before something else happens at its end. */
export function strikeSelection(host: HTMLElement): void {
  const selection = getSelection();
  if (suggestingAs === null || !selection?.rangeCount || selection.isCollapsed) return;
  const by = suggestingAs;
  const range = selection.getRangeAt(0);
  change(host, 'deleteContentBackward', () => suggestInstead(by, range, ''));
}

const INSERTIONS = new Set(['insertText', 'insertReplacementText', 'insertFromPaste', 'insertFromDrop']);
const BREAKS = new Set(['insertParagraph', 'insertLineBreak']);

/** Lines that the person has begun while suggesting: what stood in them goes back where it was. */
const begunLines = new WeakSet<Element>();

/** Joining two lines can't be shown as a suggestion. Where all is as before once the words are decided on, it needn't be. */
export function mayJoinUnseen(line: Element, above: Element): boolean {
  return begunLines.has(line) || isAllSuggested(line) || isAllSuggested(above);
}

function noteBegunLine(): void {
  const line = nearestListBlock(getSelection()?.anchorNode ?? null);
  if (line) begunLines.add(line);
}

export function onBeforeInput(event: InputEvent): void {
  const { inputType } = event;
  const by = suggestingAs;
  const host = hostOf(event);
  const selection = getSelection();
  if (by === null || !host || !event.cancelable || !selection?.rangeCount) return;
  leaveMargins(host);
  const range = selection.getRangeAt(0);
  if (inputType === 'insertParagraph') host.addEventListener('input', noteBegunLine, { once: true });
  if (BREAKS.has(inputType)) {
    // The browser makes the break, but the words that it would take away stay.
    if (!range.collapsed) strikeSelection(host);
    const known = new Set(host.querySelectorAll(STRUCK_BREAKS));
    document.addEventListener('input', () => takeBreaksOut(host, known), { capture: true, once: true });
    return;
  }
  const inserts = INSERTIONS.has(inputType);
  if (!inserts && !inputType.startsWith('delete')) return;
  event.preventDefault();
  if (inserts) {
    const text = (event.data ?? event.dataTransfer?.getData('text/plain') ?? '').replace(/\r\n|\n/g, ' ');
    const chosen = CHOSEN_FORMATS.filter((format) => browserState(document, format));
    const write = () => {
      suggestInstead(by, range, shownSpaces(text, range));
      if (inputType === 'insertText') wearFormats(text.length, chosen, host);
    };
    change(host, inputType, write, text);
    return;
  }
  const stretch = range.collapsed ? extentFor(inputType) : range;
  if (!stretch) return;
  const backwards = !range.collapsed || inputType.includes('Backward');
  change(host, inputType, () => {
    const { caret } = strike(stretch, by, backwards, range.collapsed);
    if (caret) setCaret(caret);
  });
}

const STRUCK_BREAKS = `${DELETION} br`;

/**
 * The browser makes a break in the words that were just struck. It would go with them. A mark without words holds a new paragraph
 * open, and is dropped there.
 */
function takeBreaksOut(host: HTMLElement, known: ReadonlySet<Element>): void {
  const breaks = [...host.querySelectorAll(STRUCK_BREAKS)].filter(
    (each) => !known.has(each) && each.closest(DELETION)!.textContent,
  );
  const [first] = breaks;
  if (!first) return;
  first.closest(DELETION)!.after(...breaks);
  if (!first.nextSibling) first.after(document.createElement('br'));
  const line = first.parentNode!;
  setCaret({ node: line, offset: [...line.childNodes].indexOf(first) + 1 });
}

/** Formats that a person switches on or off before typing on. */
const CHOSEN_FORMATS: readonly InlineFormat[] = ['bold', 'italic'];

/** The browser forgets a format that was chosen at a bare caret when somebody else writes the letter. */
function wearFormats(length: number, chosen: readonly InlineFormat[], host: HTMLElement): void {
  const selection = getSelection()!;
  const { anchorNode: text, anchorOffset: end } = selection;
  const around = text?.parentElement;
  const missed = CHOSEN_FORMATS.filter(
    (format) => around && hasFormat(around, format, host) !== chosen.includes(format),
  );
  if (!text || !missed.length) return;
  selection.setBaseAndExtent(text, end - length, text, end);
  for (const format of missed) document.execCommand(format);
  normalizeDocInlineTags(nearestListBlock(text) ?? host);
  selection.collapseToEnd();
}

/** What the input method writes over: a word that it goes back into, or the selection, which is struck. */
let composedOver: { text: string; struck: string | null } = { text: '', struck: null };

function onComposing(event: CompositionEvent): void {
  const by = suggestingAs;
  const host = hostOf(event);
  const selection = getSelection();
  if (by === null || !host || !selection?.rangeCount) return;
  composedOver = { text: selection.isCollapsed ? event.data : '', struck: null };
  if (selection.isCollapsed) return;
  change(host, 'deleteContentBackward', () => {
    composedOver.struck = suggestInstead(by, selection.getRangeAt(0), '');
  });
}

function onComposed(event: CompositionEvent): void {
  const by = suggestingAs;
  const host = hostOf(event);
  const caret = getSelection();
  const text = caret?.anchorNode;
  const { text: was, struck } = composedOver;
  const now = event.data;
  if (by === null || !host || !(text instanceof Text) || was === now) return;
  const start = caret!.anchorOffset - now.length;
  if (text.data.slice(Math.max(0, start), caret!.anchorOffset) !== now) return;
  change(host, 'insertText', () => {
    text.replaceData(start, now.length, was);
    const same = sharedEnds(was, now);
    const stretch = document.createRange();
    stretch.setStart(text, start + same.start);
    stretch.setEnd(text, start + was.length - same.end);
    suggestInstead(by, stretch, now.slice(same.start, now.length - same.end), struck);
  });
}

function change(host: HTMLElement, inputType: string, edit: () => void, data: string | null = null): void {
  typing?.forget();
  const selection = getSelection()!;
  const blocks = selection.isCollapsed
    ? [nearestListBlock(selection.anchorNode)]
    : blocksInRange(selection.getRangeAt(0), host);
  edit();
  for (const block of blocks) if (block?.isConnected) keepLineOpen(block);
  typedByRuntime(host, inputType, data);
  reportSuggestionsSoon();
}

/** The open tab that an event is about, unless nothing may be written in it. */
function hostOf(event: Event): HTMLElement | null {
  const target = elementOf(event.target);
  if (__EDITOR_READONLY || !target?.closest(DOC_TAB)) return null;
  return target.closest<HTMLElement>('[contenteditable="true"]');
}

/** A space at the edge of a line, or beside another one, is only seen when it can't break. */
function shownSpaces(text: string, at: Range): string {
  const block = nearestListBlock(at.startContainer);
  if (!block || !/^\s|\s$/.test(text)) return text;
  const before = at.cloneRange();
  before.setStart(block, 0);
  before.setEnd(at.startContainer, at.startOffset);
  const after = at.cloneRange();
  after.setStart(at.endContainer, at.endOffset);
  after.setEnd(block, block.childNodes.length);
  const isEdge = (letter: string | undefined) => !letter || /\s/.test(letter);
  let shown = text;
  if (text.startsWith(' ') && isEdge(before.toString().at(-1))) shown = `\u00A0${shown.slice(1)}`;
  if (text.endsWith(' ') && isEdge(after.toString()[0])) shown = `${shown.slice(0, -1)}\u00A0`;
  return shown;
}

function setCaret({ node, offset }: Place): void {
  getSelection()?.collapse(node, offset);
}
