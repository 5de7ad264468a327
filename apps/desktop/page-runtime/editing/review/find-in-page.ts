/**
 * Finds words in the page, and replaces them. Every match is wrapped in a mark, one of them is active and in view, and
 * the find bar of the shell hears after each step how many there are. Where the format changes midway, each part of the
 * match has a mark; the first one stands for all.
 *
 * A letter that stands everywhere in a book has more matches than a browser can mark at once. The first are marked, and
 * those that the person steps to; the others follow once the person has stopped typing, a few at a time.
 */
import { FOOTNOTE_ATTR } from '#shared/documents/document-markup.ts';
import { CHIP, handingOn } from '#shared/documents/dom/chips.ts';
import { SUGGESTED } from '#shared/documents/suggestion-marks.ts';
import type { FindQuery } from '#shared/frame/find-in-page.ts';
import { SHEET_TABLE_SELECTOR } from '#shared/sheets/dom/big-sheet-table.ts';
import { parseNumericText } from '#shared/sheets/formula/numeric-text.ts';
import { SIGNS, withEvenSigns } from '#shared/text/even-signs.ts';
import {
  containersOf,
  deckStage,
  ON_STAGE_ATTR,
  refreshDeckShell,
  resolveDeckShell,
} from '../../canvas/deck-shell.ts';
import { isCommented } from '../../core/comments/comment-marks.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { prefersReducedMotion } from '../../core/frame/reduced-motion.ts';
import { __asInternal, elementOf } from '../../core/frame/runtime-chrome.ts';
import { afterHistoryStep } from '../../core/history/undo-history.ts';
import { getElementId } from '../../core/identity/element-ids.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documents } from '../../core/neighbours/documents.ts';
import { asOneChange } from '../../core/operations/emit-operation.ts';
import { TEXT_BLOCKS } from '../blocks/chosen-blocks.ts';
import { keepOpen } from '../keys/block-deletes.ts';
import { watchWrappers } from '../keys/emptied-blocks.ts';
import { documentEditor } from '../paragraphs/document-editor.ts';
import { editingElement } from '../session/editing-state.ts';
import { typing } from '../session/live-typing.ts';
import { DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { rangeAtTextOffset, textOffsetAt } from '../session/text-offsets.ts';
import { besideTyping, changeAsStep, changesAsOneStep } from '../session/text-session.ts';
import { grids, liveCellAt } from '../tables/grid-neighbour.ts';
import { beforeCommands } from '../toolbar/dispatcher.ts';
import { isWhole, type Line, type Parts, partsOf, type Span, searchedLines, wordsOf } from './find-lines.ts';
import {
  DYNAMIC_MARK_ATTR,
  FIND_MARKS,
  NOT_SEARCHED,
  paintMark,
  placesUnwrapped,
  unwrapFindMarks,
  wrapMatches,
} from './find-marks.ts';
import { DELETION, suggestWords } from './suggestion-edits.ts';
import { suggestingAs } from './suggestions.ts';

export function installFindInPage(): void {
  document.addEventListener('keydown', (event) => writes(event) && releaseBlocks(), true);
  for (const type of ['pointerdown', 'keydown'] as const)
    document.addEventListener(type, (event) => (hasGoneOn ||= goesOn(event)), true);
  document.addEventListener('beforeinput', releaseBlocks, true);
  document.addEventListener('compositionstart', releaseBlocks, true);
  for (const type of ['copy', 'cut']) document.addEventListener(type, bareWhileCopied, true);
  beforeCommands(releaseBlocks);
  afterHistoryStep(lookAgain);
  onHostMessage('find:highlight', highlight);
  onHostMessage('find:step', ({ by }) => step(by));
  onHostMessage('find:replace', ({ replacement }) => replaceActive(String(replacement ?? '')));
  onHostMessage('find:replaceAll', ({ replacement }) => replaceAll(String(replacement ?? '')));
}

/** Makes the match with this place among all of them the active one. */
export function setActiveMark(index: number): void {
  if (activeMark) paint(activeMark, false);
  active = index;
  activeMark = markAt(index);
  if (!activeMark) return;
  paint(activeMark, true);
  bringOnStage(activeMark);
  cellInHand = grids.activeGridCell();
  hasGoneOn = false;
  // By then the page is laid out with its marks anyway.
  requestAnimationFrame(() => {
    const behavior = prefersReducedMotion() ? 'auto' : 'smooth';
    __asInternal(() => activeMark?.scrollIntoView({ block: 'center', behavior }));
  });
}

/** Puts the replacement in the place of the marks, as one undo step. It takes on the look of the words around it. */
export function replaceFindMarks(marks: readonly Element[], replacement: string): void {
  const there = marks.filter((mark) => mark.isConnected);
  if (!there.length) return;
  const label = there.length > 1 ? 'Replace all' : 'Replace';
  const replace = (chosen: readonly Element[], hosts: readonly Element[]) => {
    const lines = replacement ? [] : chosen.map((mark) => mark.closest(LINES));
    const takeEmptied = watchWrappers(...hosts);
    handingOn(chosen.flatMap(partsOfMatch), () => {
      for (const mark of chosen) replaceMark(mark, replacement);
    });
    for (const host of hosts) {
      takeEmptied(host);
      normalize(host);
    }
    for (const line of new Set(lines)) if (line?.isConnected) keepOpen(line);
  };
  changesAsOneStep(label, () => {
    for (const [table, chosen] of Map.groupBy(there, liveTableOf)) {
      if (table) {
        const cells = [...new Set(chosen.flatMap((mark) => liveCellAt(mark) ?? []))];
        grids.changeCells(table, cells, label, () => replace(chosen, cells));
        continue;
      }
      besideTyping(() => {
        typing?.forget();
        const before = new Map(hostsOf(chosen).map((host) => [host, host.outerHTML]));
        replace(chosen, [...before.keys()]);
        documentEditor.commit(
          [...before].map(([el, html]) => ({ el, before: html })),
          label,
        );
      });
    }
  });
  documents.armDocumentWritingSurface();
}

/** The table that has to be worked out anew; none while the old words stay beside the new ones. */
function liveTableOf(mark: Element): HTMLTableElement | null {
  return suggests(mark) ? null : (liveCellAt(mark)?.closest('table') ?? null);
}

function suggests(mark: Element): boolean {
  return suggestingAs !== null && mark.closest(DOC_TAB) !== null;
}

/** While the person suggests, the old words stay and are struck. */
function replaceMark(mark: Element, replacement: string): void {
  const parts = partsOfMatch(mark);
  if (!suggests(mark)) {
    const around = placeAround(parts);
    // A comment on some of the words stays with the new ones.
    const place = parts.find((part) => isCommentedBelow(part, around)) ?? mark;
    place.replaceWith(replacement);
    for (const part of parts) part.remove();
    return;
  }
  const texts = parts.flatMap((part) => [...part.childNodes]);
  for (const part of parts) part.replaceWith(...part.childNodes);
  const words = document.createRange();
  words.setStartBefore(texts[0]!);
  words.setEndAfter(texts.at(-1)!);
  suggestWords(words, replacement, suggestingAs!);
}

function isCommentedBelow(part: Element, around: Element): boolean {
  for (let at = part.parentElement; at && at !== around; at = at.parentElement)
    if (isCommented(at)) return true;
  return false;
}

/** A line with matches. Until they are marked, only their number is known. */
interface Found {
  line: Line;
  count: number;
  dynamic: boolean;
  marks: HTMLElement[] | null;
}

let pattern: RegExp | null = null;
let found: Found[] = [];
let active = 0;
let activeMark: HTMLElement | null = null;
/** The cell of a sheet that the person was in when they were shown the active mark. */
let cellInHand: HTMLTableCellElement | null = null;
/** Whether the person has pressed or written something in the page since then. */
let hasGoneOn = false;
let marking: ReturnType<typeof setTimeout> | undefined;

/** What a window shows, and a little more: so many are marked at once. */
const MARKS_AT_ONCE = 100;
const TYPING_PAUSE_MS = 300;

/** Written by the page itself, so that what is put in its place would be gone the next time; or struck already. */
const COMPUTED = [
  '[data-lx-grid-formula], [data-lx-grid-value], [data-lx-field], [data-lx-toc], [data-lx-equation]',
  `[contenteditable="false"], ${DELETION}`,
].join(', ');

/**
 * Words beside these are none of theirs: what a linked value says goes to its other places, what somebody suggests can be turned down,
 * and a note goes with its mark.
 */
const WHOLE = `${CHIP}, ${SUGGESTED}, [${FOOTNOTE_ATTR}]`;

function highlight(query: FindQuery): void {
  // Whoever has looked something up goes on there, not in the line or the row that they came from, unless they went elsewhere since.
  const isLast = !query.query && activeMark?.isConnected && grids.activeGridCell() === cellInHand;
  const foundCell = isLast ? liveCellAt(activeMark!) : null;
  const goOn = isLast && !foundCell && !hasGoneOn ? caretBehindMatch(activeMark!) : null;
  clear();
  if (foundCell) grids.goToSheetCell(foundCell);
  goOn?.();
  pattern = patternFor(query);
  if (pattern) {
    search();
    setActiveMark(0);
  }
  report();
}

/** To be called once the marks are off. The words aren't selected: the next letter would replace them. */
function caretBehindMatch(mark: Element): () => void {
  const last = partsOfMatch(mark).at(-1)!;
  const block = last.closest(TEXT_BLOCKS) ?? hostOf(last.parentElement!);
  const offset = textOffsetAt(block, last, last.childNodes.length);
  return () => {
    documents.armDocumentWritingSurface();
    const place = offset === null ? null : rangeAtTextOffset(block, offset);
    const around = place && elementOf(place.startContainer);
    const isWritten = editingElement?.contains(around) && isCaretTextHost(editingElement);
    if (isWritten && !around!.closest('[contenteditable="false"]'))
      getSelection()?.collapse(place!.startContainer, place!.startOffset);
  };
}

function search(): void {
  const anyComputed = document.body.querySelector(COMPUTED) !== null;
  for (const line of searchedLines(document.body, NOT_SEARCHED, `${COMPUTED}, ${WHOLE}`)) {
    const spans = spansIn(line);
    if (!spans.length) continue;
    const computed = anyComputed ? line[0]!.parentElement?.closest(COMPUTED) : null;
    const dynamic = computed != null && !isAmountIn(computed, wordsOf(line), spans);
    found.push({ line, count: spans.length, dynamic, marks: null });
  }
  markSome(MARKS_AT_ONCE);
  marking = setTimeout(markRest, TYPING_PAUSE_MS);
}

/** Another amount counts where a sheet's cell shows all of its number. The signs around it are those of its format. */
function isAmountIn(cell: Element, words: string, spans: readonly Span[]): boolean {
  const number = cell.getAttribute('data-lx-grid-value');
  if (number === null || cell.hasAttribute('data-lx-grid-formula') || !cell.closest('[data-lx-sheet]'))
    return false;
  const isWhole = parseNumericText(cell.textContent.trim()) === Number(number);
  return isWhole && spans.every(([from, to]) => /\d/.test(words.slice(from, to)));
}

/** An undone step can bring words back that were replaced. The page stays where the step shows it. */
function lookAgain(): void {
  if (!pattern) return;
  const last = active;
  clear();
  search();
  active = last < countAll() ? last : 0;
  activeMark = markAt(active);
  if (activeMark) paint(activeMark, true);
  report();
}

function clear(): void {
  clearTimeout(marking);
  if (found.length) besideTyping(() => unwrapFindMarks(document.body));
  found = [];
  active = 0;
  activeMark = null;
}

/** Null for an empty query and for one that is no regular expression. */
function patternFor({ query, caseSensitive, wholeWord, useRegex }: FindQuery): RegExp | null {
  if (!query) return null;
  const source = useRegex ? query : patternOfWords(query);
  const flags = caseSensitive ? 'g' : 'gi';
  // With the first, no letter of two halves is cut in two; older patterns are only right without it.
  for (const [each, whole] of [
    [`${flags}u`, `(?<!${LETTER})(?:${source})(?!${LETTER})`],
    [flags, `\\b(?:${source})\\b`],
  ] as const) {
    try {
      return new RegExp(wholeWord ? whole : source, each);
    } catch {
      // The next flags may do.
    }
  }
  return null;
}

/** Of any language: "ma" is no word in "maïs". */
const LETTER = '[\\p{L}\\p{M}\\p{N}_]';

/**
 * A space is found whatever keeps the words apart: a line of the page's markup may end there, or the words stay on one line. So is an
 * apostrophe, a quotation mark or a dash, but for one that is looked for by itself: people put the other one in its place.
 */
function patternOfWords(words: string): string {
  const plain = words.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const even = words.trim().length > 1 ? SIGNS.reduce(withOthers, withEvenSigns(plain)) : plain;
  return even.replace(/\s+/g, (spaces) => (spaces.length > 1 ? `\\s{${spaces.length},}` : '\\s+'));
}

/** French quotation marks with the blank inside them. */
const ROOM_IN_QUOTES_TAKEN = '[«‹][\\u00a0\\u202f]|[\\u00a0\\u202f][»›]';

function withOthers(pattern: string, [typed, others]: (typeof SIGNS)[number]): string {
  const withRoom = others.includes('»') || others.includes('›') ? `${ROOM_IN_QUOTES_TAKEN}|` : '';
  return pattern.replaceAll(typed, `(?:${withRoom}[${others}${typed}])`);
}

function spansIn(line: Line): Span[] {
  const spans: Span[] = [];
  for (const { 0: match, index } of wordsOf(line).matchAll(pattern!))
    if (match && !(match.includes('\n') && endsLine(line[0]!))) spans.push([index, index + match.length]);
  return spans;
}

/** The person may have typed in a line since it was found, or parted it. */
function partsIn(line: Line): Parts[] {
  if (isWhole(line)) return partsOf(line, spansIn(line));
  let matches = 0;
  return line.flatMap((text) => {
    const spans = text.isConnected ? spansIn([text]) : [];
    return spans.length ? { text, spans, matches: spans.map(() => matches++) } : [];
  });
}

/** Whether a match goes on in another text. */
function runsOn({ line, marks }: Found): boolean {
  if (marks) return marks.some((mark) => partsOfMatch(mark).length > 1);
  const parts = line.length > 1 ? partsIn(line) : [];
  return parts.some(({ matches }, i) => i > 0 && matches[0] === parts[i - 1]!.matches.at(-1));
}

/** In code and in the cells of a sheet, words on two lines don't stand side by side. */
function endsLine(text: Text): boolean {
  return text.parentElement?.closest(`pre, ${SHEET_TABLE_SELECTOR}`) != null;
}

function step(by: number): void {
  forgetLost();
  const total = countAll();
  if (!total) return;
  setActiveMark((active + by + total) % total);
  report();
}

function replaceActive(replacement: string): void {
  forgetLost();
  const place = markAt(active);
  if (!place || blockedByReadOnly()) return;
  if (place.hasAttribute(DYNAMIC_MARK_ATTR)) {
    step(1);
    return;
  }
  for (const each of found) each.marks = each.marks?.filter((mark) => mark !== place) ?? null;
  activeMark = null;
  replaceFindMarks([place], replacement);
  setActiveMark(active < countAll() ? active : 0);
  report();
}

function replaceAll(replacement: string): void {
  forgetLost();
  if (!countAll() || blockedByReadOnly()) return;
  clearTimeout(marking);
  const written = new Set(
    found.filter((each) => !each.dynamic && isWritten(each.marks?.[0] ?? each.line[0]!) && !runsOn(each)),
  );
  const others = found.filter((each) => !written.has(each));
  mark(others.filter(({ marks }) => !marks));
  const marked = others.filter(({ dynamic }) => !dynamic).flatMap(({ marks }) => marks ?? []);
  found = others.filter(({ dynamic }) => dynamic);
  activeMark = null;
  const replace = () => {
    replaceWritten([...written], replacement);
    replaceFindMarks(marked, replacement);
  };
  asOneChange(() => changesAsOneStep('Replace all', replace), true);
  setActiveMark(0);
  report();
}

const LINES = 'p, h1, h2, h3, h4, h5, h6, li, blockquote';

/** In the text of a document that can be typed in, where words are just exchanged. */
function isWritten(place: Node): boolean {
  const host = typing && editingElement;
  if (!host?.contains(place) || !isCaretTextHost(host) || suggestingAs !== null) return false;
  return !liveCellAt(elementOf(place)!);
}

/** A book may hold the words ten thousand times: no element is made or taken away for them while the change is recorded. */
function replaceWritten(texts: readonly Found[], replacement: string): void {
  if (!texts.length) return;
  // Side by side with a marked one, a text becomes part of it.
  const hasBeside = (text: Text) => [text.previousSibling, text.nextSibling].some(isInRow);
  mark(texts.filter(({ line, marks }) => !marks && line.some(hasBeside)));
  const unmarked = texts.flatMap(({ line, marks }) => (marks ? [] : partsIn(line)));
  const marked = besideTyping(() => placesUnwrapped(texts.flatMap(({ marks }) => marks ?? [])));
  const places = [...unmarked, ...marked];
  const replace = () => {
    const takeEmptied = replacement ? null : watchWrappers(editingElement);
    const emptied = new Set<Element>();
    for (const { text, spans } of places) {
      for (const [from, to] of spans.toReversed()) text.replaceData(from, to - from, replacement);
      if (text.data) continue;
      const line = text.parentElement?.closest(LINES);
      text.remove();
      if (line) emptied.add(line);
    }
    if (emptied.size) takeEmptied?.(editingElement!);
    for (const line of emptied) keepOpen(line);
  };
  changeAsStep('Replace all', () =>
    handingOn(
      places.map(({ text }) => text.parentElement),
      replace,
    ),
  );
}

const isInRow = (node: Node | null) =>
  node instanceof Text || (node instanceof Element && node.matches(FIND_MARKS));

/**
 * Where the person writes or formats, nothing is marked any more. The marks would grow with the words, and their colours
 * be taken for the author's.
 */
function releaseBlocks(): void {
  const selection = getSelection();
  if (!found.length || !editingElement || !selection?.rangeCount) return;
  const around = elementOf(selection.getRangeAt(0).commonAncestorContainer);
  const block = around?.closest(TEXT_BLOCKS) ?? around;
  if (block?.querySelector(FIND_MARKS)) besideTyping(() => unwrapFindMarks(block));
}

/** Outside of documents the browser copies what it shows: the marks come off for as long as it does. */
function bareWhileCopied(): void {
  const selection = getSelection();
  const isOurs = editingElement && isCaretTextHost(editingElement);
  if (!found.length || isOurs || !selection?.rangeCount || selection.isCollapsed) return;
  besideTyping(() => unwrapFindMarks(document.body));
  setTimeout(lookAgain);
}

function writes({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 ? !ctrlKey && !metaKey : /^(Enter|Backspace|Delete|Tab)$/.test(key);
}

function goesOn(event: PointerEvent | KeyboardEvent): boolean {
  return !(event instanceof KeyboardEvent) || writes(event) || /^(Arrow|Page|Home|End)/.test(event.key);
}

/** New content and undone steps take marks off the page. */
function forgetLost(): void {
  if (found.some(({ marks }) => marks?.some(saysOther))) lookAgain();
  for (const each of found) {
    if (each.marks) each.marks = each.marks.filter((mark) => mark.isConnected);
    else if (!each.line.some((text) => text.isConnected)) each.count = 0;
  }
  if (active >= countAll()) active = 0;
}

/** Something was pasted over the match, or into it, or over a part of it. */
function saysOther(mark: Element): boolean {
  const parts = partsOfMatch(mark);
  const isThere = parts.some((part) => part.isConnected);
  return isThere && parts.some((part) => !part.isConnected || part.textContent !== wordsFound.get(part));
}

const wordsFound = new WeakMap<Element, string>();

/** By the first mark of each match. */
const allParts = new WeakMap<Element, readonly HTMLElement[]>();

function partsOfMatch(mark: Element): readonly HTMLElement[] {
  return allParts.get(mark) ?? [mark as HTMLElement];
}

function paint(mark: HTMLElement, isActive: boolean): void {
  for (const part of partsOfMatch(mark)) paintMark(part, isActive);
}

function report(): void {
  const total = countAll();
  const dynamic = found.reduce((sum, each) => sum + (each.dynamic ? countIn(each) : 0), 0);
  postToHost('find:result', { total, active: total ? active : -1, dynamic });
}

function countAll(): number {
  return found.reduce((sum, each) => sum + countIn(each), 0);
}

function countIn({ marks, count }: Found): number {
  return marks ? marks.length : count;
}

function markAt(index: number): HTMLElement | null {
  let left = index;
  for (const each of found) {
    if (left < countIn(each)) {
      if (!each.marks) mark([each]);
      return each.marks?.[left] ?? null;
    }
    left -= countIn(each);
  }
  return null;
}

/** Marks the next texts, about so many matches; answers whether that were all. */
function markSome(most: number): boolean {
  const next: Found[] = [];
  let matches = 0;
  for (const each of found) {
    if (each.marks) continue;
    if (matches >= most) break;
    next.push(each);
    matches += each.count;
  }
  mark(next);
  return matches < most;
}

function mark(lines: readonly Found[]): void {
  if (!lines.length) return;
  const parts = lines.map(({ line, dynamic }) => partsIn(line).map((part) => ({ ...part, dynamic })));
  const marks = besideTyping(() => wrapMatches(parts.flat())).values();
  for (const [i, each] of lines.entries()) {
    const found: HTMLElement[][] = [];
    for (const { matches } of parts[i]!)
      for (const [k, part] of marks.next().value!.entries()) {
        (found[matches[k]!] ??= []).push(part);
        wordsFound.set(part, part.textContent);
      }
    for (const all of found) if (all.length > 1) allParts.set(all[0]!, all);
    each.marks = found.map(([first]) => first!);
  }
}

function markRest(): void {
  if (markSome(MARKS_AT_ONCE)) return;
  // Behind the next picture, so that the page can do something else in between.
  requestAnimationFrame(() => {
    marking = setTimeout(markRest);
  });
}

/** The blocks to record: of nested ones only the outer, which holds the others. */
function hostsOf(marks: readonly Element[]): HTMLElement[] {
  const hosts = new Set(marks.map((mark) => hostOf(placeAround(partsOfMatch(mark)))));
  return [...hosts].filter((host) => {
    for (let at = host.parentElement; at; at = at.parentElement) if (hosts.has(at)) return false;
    return true;
  });
}

/** The innermost element that holds them all. */
function placeAround(parts: readonly HTMLElement[]): HTMLElement {
  let around = parts[0]!.parentElement!;
  while (!around.contains(parts.at(-1)!)) around = around.parentElement!;
  return around;
}

/** A text block, else the nearest element that the shell knows. */
function hostOf(around: HTMLElement): HTMLElement {
  const block = around.closest<HTMLElement>(TEXT_BLOCKS);
  if (block) return block;
  for (let at: HTMLElement | null = around; at; at = at.parentElement) {
    if (getElementId(at) || isCaretTextHost(at)) return at;
  }
  return around;
}

function normalize(host: Element): void {
  try {
    host.normalize();
  } catch {
    // The words are all there, in more texts than are needed.
  }
}

/** A match on another slide or tab than the one that is shown. */
function bringOnStage(mark: Element): void {
  const shell = resolveDeckShell();
  if (shell?.shell.paging !== 'stage') return;
  const index = containersOf(shell).findIndex((container) => container.contains(mark));
  if (index < 0 || containersOf(shell)[index]!.hasAttribute(ON_STAGE_ATTR)) return;
  deckStage(shell, index);
  refreshDeckShell();
}
