// Somebody asks for a page and writes at once. Until it is there, their letters wait for it. A deck takes none: there they are
// dropped, so that no space or Enter among them presses a button.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { namedKeyLetter } from '#shared/frame/typed-keys.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { keepKeyboardForNextPage, letterOf, offerKeyboard } from '../../editor/view/keyboard-return.ts';
import { openFile } from './open-file.ts';

/** If the page isn't there by then, the keys are wanted elsewhere. */
const COMES_WITHIN_MS = 15_000;
/** By then the page has taken the letters. */
const TAKES_MS = 400;
/** Longer than between two letters of a word: the browser would lose the next one while the keyboard goes to the page. */
const PAUSE_MS = 200;
/** Whoever has written so much that a deck didn't take sees it by then, and stops. */
const NOTICED_MS = 600;

let making = 0;
/** A new page was asked for: the next one that opens is this one, and its letters are kept already. */
let newPage: 'none' | 'asked' | 'opening' = 'none';
let letters = '';
let waiting: AbortController | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
/** The page is there: it takes the letters, or leaves them, or leaves them and takes those that follow. */
let state: 'coming' | 'takes' | 'leaves' | 'takes-next' = 'coming';
let thereSince = 0;
/** A search of the page was asked for before there was one, and this was typed for it. */
let search: { asked: KeyboardEvent; words: string } | null = null;

/**
 * From now on, until the page has the keyboard, or the person turns to something else. `page` answers null when it isn't made, also
 * to a second press while it is.
 */
export async function keepLettersFor(page: Promise<string | null>): Promise<void> {
  making++;
  keepLetters();
  newPage = 'asked';
  const path = await page;
  making--;
  if (path || making > 0 || !waiting) return;
  dropLetters();
  offerKeyboard();
}

/** For a page that has begun to open; `pressed` came before. Whoever shows something else instead drops them. */
export function keepLettersForOpening(pressed: KeyboardEvent[] = []): void {
  if (newPage === 'asked') newPage = 'opening';
  else keepLetters();
  for (const event of pressed) if (waiting?.signal.aborted === false) keep(event);
}

function keepLetters(): void {
  dropLetters();
  waiting = new AbortController();
  const { signal } = waiting;
  addEventListener('keydown', keep, { capture: true, signal });
  // A page opens at the first press of a double click.
  addEventListener('mousedown', ({ detail }) => detail < 2 && dropLetters(), { capture: true, signal });
  timer = setTimeout(dropLetters, COMES_WITHIN_MS);
  // The menu that was pressed would give it back to the page that is still open.
  keepKeyboardForNextPage(true);
  if (document.activeElement === editorFrame()) editorFrame()?.blur();
}

export function dropLetters(): void {
  waiting?.abort();
  waiting = null;
  newPage = 'none';
  keepKeyboardForNextPage(false);
  clearTimeout(timer);
  letters = '';
  search = null;
  state = 'coming';
}

/** The page has its tools: a search that was asked for before opens now, with what was typed for it. */
export function openSearchAhead(): void {
  if (!search) return;
  const { asked, words } = search;
  search = null;
  waiting?.abort();
  document.body.dispatchEvent(new KeyboardEvent('keydown', asked));
  // The bar has the keyboard by then, and takes them as it takes those that the page has heard for it.
  setTimeout(() => takeFrameReport('doc:typed-ahead', { letters: words }));
}

/**
 * The page is there: the person writes in it, after what they have written already. In a sheet, that would take the place of what
 * stands in the first cell, before they have seen it: only a new one gets it.
 */
export function offerKeyboardWithLetters({ isSheet = false } = {}): void {
  if (!letters) {
    dropLetters();
    offerKeyboard();
    return;
  }
  if (isSheet && newPage === 'none') {
    state = 'takes-next';
    endAtPause();
    return;
  }
  // Given the keyboard first, it could hear the next letter before these.
  state = 'takes';
  thereSince = performance.now();
  pressThere(letters);
  endAtPause();
}

/** Letters that were typed for the page wait for it, or follow each other into it. */
export const isWritingAhead = (): boolean => letters !== '';

/** The page is there, and no place in it takes letters. */
export function leaveLetters(): void {
  if (!letters) {
    dropLetters();
    return;
  }
  state = 'leaves';
  endAtPause();
}

function endAtPause(): void {
  clearTimeout(timer);
  const isTaken = state === 'takes';
  const wait = isTaken ? Math.max(PAUSE_MS, thereSince + TAKES_MS - performance.now()) : NOTICED_MS;
  const isOffered = state !== 'leaves';
  timer = setTimeout(() => {
    dropLetters();
    if (isOffered && document.activeElement !== editorFrame()) offerKeyboard();
  }, wait);
}

function keep(event: KeyboardEvent): void {
  if (isTextEntry(document.activeElement) || isDialogOpen()) {
    dropLetters();
    return;
  }
  if (search) {
    keepForSearch(event);
    return;
  }
  const isWriting = letters !== '';
  const letter = letterOf(event) || namedKeyLetter(event);
  // What follows a command is meant for what that opens, as a search.
  if (!letter && isCommand(event)) {
    if (isSearch(event)) {
      // After it, the person writes in the page, not where they have chosen that.
      (document.activeElement as HTMLElement | null)?.blur();
      if (!openFile.get()) {
        event.preventDefault();
        search = { asked: event, words: '' };
        return;
      }
    }
    waiting?.abort();
    if (state !== 'takes') return;
    dropLetters();
    offerKeyboard();
    return;
  }
  // Before the first word, a space, Enter or an arrow is for the button that has the keyboard.
  if (!letter || !(isWriting || letterOf(event).trim() || event.ctrlKey || event.metaKey)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  letters += letter;
  if (state === 'takes') pressThere(letter);
  if (state !== 'coming') endAtPause();
}

function keepForSearch(event: KeyboardEvent): void {
  const letter = letterOf(event);
  if (event.key === 'Escape') search = null;
  else if (event.key === 'Backspace') search!.words = search!.words.slice(0, -1);
  else if (letter !== '\n') search!.words += letter;
  event.preventDefault();
  event.stopImmediatePropagation();
}

function isSearch(event: KeyboardEvent): boolean {
  return commandLetter(event) === 'f' && event.ctrlKey !== event.metaKey && !event.altKey && !event.shiftKey;
}

/** Not one of the keys that only stand before another, nor a letter that is written with one of them. */
function isCommand(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey } = event;
  return (
    (ctrlKey || metaKey || altKey) && !/^(?:Control|Meta|Alt)/.test(key) && !event.getModifierState('AltGraph')
  );
}

function pressThere(keys: string): void {
  toEditorFrame('toolbar:action', { command: 'pressKeys', value: keys });
}
