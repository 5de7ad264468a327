// Somebody asks for a page and writes at once. Until it is there, their letters wait for it. A new deck has them in its first title. One
// that opens again takes none: there they are dropped, so that no space or Enter among them presses a button.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { isPressed } from '#shared/frame/shortcuts.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, seenFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';
import { keepKeyboardHere, keyboardKeepers, offerKeyboard } from '../../editor/view/keyboard-return.ts';
import {
  addPress,
  copies,
  hearPresses,
  isCommand,
  letterOf,
  type Press,
  pressInPage,
  pressOf,
  selectsAll,
} from '../../editor/view/page-presses.ts';
import { CONTROLS, hearPressesBeside, isPressedBeside } from '../../editor/view/pressed-beside.ts';
import { isTypingInPage, stopTypingInPage, typeInPage } from '../../editor/view/type-in-page.ts';
import { pressAtKeyboard } from '../../editor/view/typed-after-enter.ts';
import { place } from '../place/place.ts';
import { openFile } from './open-file.ts';

/** A slow computer takes long to open a page. If it isn't there by then, the keys are wanted elsewhere. */
const COMES_WITHIN_MS = 60_000;
/** By then the page has taken the letters. */
const TAKES_MS = 400;
/** Whoever has written so much that a page didn't take sees it by then, and stops. */
const NOTICED_MS = 600;
/** Whoever presses something in the page that is still open, so long after they have asked for a new one, goes on there. */
const LEAVES_WITHIN_MS = 3000;
/** A page that can be seen, and still can't be written in, is pressed all the same. */
const READY_WITHIN_MS = 10_000;

let making = 0;
/** A new page was asked for: the next one that opens is this one, and its letters are kept already. */
let newPage: 'none' | 'asked' | 'opening' = 'none';
/** It comes with words of its own, as one from a template does. */
let isFilled = false;
/** The dialog in which it was asked for. That stays until the page is there, and takes no letters any more. */
let askedIn: Element | null = null;
/** The new page, once it is made. */
let madePath: string | undefined;
/** The page that was open when this one was asked for. */
let openBefore: number | undefined;
/** After a press on something else, the letters wait only as long as their page can still come. */
let endWatching: (() => void) | undefined;
let presses: Press[] = [];
let waiting: AbortController | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
let letKeyboardGo: (() => void) | undefined;
const closedFrames = new Map<HTMLIFrameElement, ReturnType<typeof setTimeout>>();
let endLooking: (() => void) | undefined;
let cover: HTMLElement | undefined;
/** The page is there: it leaves the letters, or leaves them and takes those that follow. */
let state: 'coming' | 'leaves' | 'takes-next' = 'coming';
/** A search of the page was asked for before there was one, and this was typed for it. */
let search: { asked: KeyboardEvent; presses: Press[] } | null = null;

/**
 * From now on, until the page has the keyboard, or the person turns to something else. `page` answers null when it isn't made, also
 * to a second press while it is.
 */
export async function keepLettersFor(
  page: Promise<string | null>,
  { hasWords = false } = {},
): Promise<string | null> {
  making++;
  keepLetters();
  newPage = 'asked';
  isFilled = hasWords;
  askedIn = document.activeElement?.closest('[aria-modal="true"]') ?? null;
  closeToPresses([editorFrame()], LEAVES_WITHIN_MS);
  closeToPresses([...(askedIn?.querySelectorAll('iframe') ?? [])], COMES_WITHIN_MS);
  const path = await page;
  making--;
  if (path || making > 0 || !waiting) return path;
  dropLetters();
  offerKeyboard();
  return path;
}

/** A press on the page that is still open, or on the picture of a template, is one on the place where the new page will be. */
function closeToPresses(frames: (HTMLIFrameElement | null)[], forMs: number): void {
  for (const frame of frames) {
    if (!frame) continue;
    clearTimeout(closedFrames.get(frame));
    frame.style.pointerEvents = 'none';
    closedFrames.set(frame, setTimeout(openToPresses, forMs, frame));
  }
}

function openToPresses(frame: HTMLIFrameElement): void {
  clearTimeout(closedFrames.get(frame));
  if (closedFrames.delete(frame)) frame.style.pointerEvents = '';
}

function openAllToPresses(): void {
  endLooking?.();
  endLooking = undefined;
  cover?.remove();
  for (const frame of closedFrames.keys()) openToPresses(frame);
}

/**
 * The new page takes no press either, until it is uncovered. Were its frame closed itself, it would miss presses even after that: for a
 * moment, the browser goes on to look past it.
 */
function coverPage(): HTMLElement {
  cover?.remove();
  const made = document.createElement('div');
  made.style.cssText = 'position: absolute; inset: 0';
  seenFrame.get()?.after(made);
  setTimeout(() => made.remove(), READY_WITHIN_MS);
  cover = made;
  return made;
}

/** It opens next. */
export function noteNewPage(path: string): void {
  madePath = path;
}

/** For a page that has begun to open; `pressed` came before. Whoever shows something else instead drops them. */
export function keepLettersForOpening(pressed: KeyboardEvent[] = [], path?: string): void {
  if (newPage === 'asked' && path === madePath) newPage = 'opening';
  else keepLetters();
  // The one before it takes no more words.
  closeToPresses([editorFrame()], READY_WITHIN_MS);
  // It can be seen before anybody can write there, and even before it has come: then the browser loses all that is typed there. Whoever
  // presents it by then goes on by presses.
  endLooking = seenFrame.subscribe(() => !place.get().previewMode && coverPage());
  for (const event of pressed) if (waiting?.signal.aborted === false) keep(pressOf(event), event);
}

function keepLetters(): void {
  dropLetters();
  openBefore = openFile.get()?.opening;
  waiting = new AbortController();
  const { signal } = waiting;
  hearPressesBeside();
  hearPresses(keep, signal);
  // A page opens at the first press of a double click.
  addEventListener('mousedown', (event) => event.detail < 2 && isForOther(event) && leaveWaiting(), {
    capture: true,
    signal,
  });
  // A picture of a template may have come only after the page was asked for, and a press can reach a frame that was closed right before.
  addEventListener('blur', () => isInClosedFrame() && (document.activeElement as HTMLElement).blur(), {
    signal,
  });
  timer = setTimeout(dropLetters, COMES_WITHIN_MS);
  // The menu that was pressed would give it back to the page that is still open.
  letKeyboardGo = keepKeyboardHere();
  if (document.activeElement === editorFrame()) editorFrame()?.blur();
}

function isInClosedFrame(): boolean {
  const { activeElement: now } = document;
  if (!(now instanceof HTMLIFrameElement)) return false;
  return closedFrames.has(now) || cover?.previousElementSibling === now || askedIn?.contains(now) === true;
}

/** Whoever presses where the page will be, on nothing, or in the dialog that is about to close goes on waiting for it. */
function isForOther({ target }: MouseEvent): boolean {
  return target instanceof Element && target.closest(CONTROLS) !== null && !askedIn?.contains(target);
}

/** What is typed from now on is meant for something else. What was typed before is still the page's. */
function leaveWaiting(): void {
  waiting?.abort();
  const opened = () => {
    const opening = openFile.get()?.opening;
    return opening === openBefore ? undefined : opening;
  };
  let page = opened();
  endWatching?.();
  endWatching = openFile.subscribe(() => {
    if (page !== undefined && openFile.get()?.opening !== page) dropLetters();
    else page ??= opened();
  });
}

/** The new page was made, and doesn't open: the keys are the person's again. */
export function dropLettersForNewPage(): void {
  if (newPage === 'asked') dropLetters();
}

export function dropLetters(): void {
  waiting?.abort();
  waiting = null;
  newPage = 'none';
  isFilled = false;
  askedIn = null;
  madePath = undefined;
  endWatching?.();
  endWatching = undefined;
  letKeyboardGo?.();
  openAllToPresses();
  stopTypingInPage();
  clearTimeout(timer);
  presses = [];
  search = null;
  state = 'coming';
}

/** The page has its tools: a search that was asked for before opens now, with what was typed for it. */
export function openSearchAhead(): void {
  // Its tools are still being drawn.
  setTimeout(() => {
    if (!search) return;
    const { asked, presses } = search;
    search = null;
    waiting?.abort();
    letKeyboardGo?.();
    document.body.dispatchEvent(new KeyboardEvent('keydown', asked));
    // While its field is still coming, whoever has opened it takes all that is typed for it.
    if (keyboardKeepers() || isTextEntry(document.activeElement)) pressAtKeyboard(presses);
  });
}

/** Whether the page that opens was made a moment ago, and is empty. */
export const isPageNew = (): boolean => newPage !== 'none' && !isFilled;

/** The same for one from a template, if something was typed for it. */
export const isTemplateWrittenIn = (): boolean => newPage === 'opening' && isFilled && presses.length > 0;

/** On a slide, it leads to the first box, which is the title of a new deck. */
const TO_FIRST_BOX = '\t';

/**
 * The page is there: the person writes in it, after what they have written already, and after the keys `first`. In a sheet, that would
 * take the place of what stands in the first cell, before they have seen it: only one that was made for them just now gets it, also from
 * a template.
 */
export function offerKeyboardWithLetters({ isSheet = false, isDeck = false, first = '' } = {}): void {
  if (waitsForSearch(() => offerKeyboardWithLetters({ isSheet, isDeck, first }))) return;
  if (waitsForNewPage()) return;
  const isLeft = waiting?.signal.aborted;
  const isWrittenBeside = newPage !== 'none' && !isLeft && isPressedBeside();
  // Whoever has turned to something else while the page was drawn gets no empty line.
  const typed = isDeck ? [TO_FIRST_BOX, ...presses] : first && presses.length ? [first, ...presses] : presses;
  if (typed.length && isSheet && newPage === 'none') {
    state = 'takes-next';
    endAtPause();
    return;
  }
  const isWrittenAhead = presses.length > 0;
  dropLetters();
  if (!typed.length && !isWrittenBeside) offerKeyboard();
  else if (!isLeft) typeInPage(typed, { atLeastMs: TAKES_MS, giveKeyboard: offerKeyboard });
  else {
    // What is typed now is meant for something that has been asked for since.
    pressInPage(typed);
    timer = setTimeout(offerKeyboard, TAKES_MS);
  }
  if (isWrittenAhead) coverUntilDrawn();
}

/**
 * A press that comes before the letters would lead them to another place of the page, into the middle of its words. They stand there by
 * its next picture, and nobody presses what they haven't seen.
 */
function coverUntilDrawn(): void {
  const covers = coverPage();
  toEditorFrame('frame:draw');
  const endHearing = onFrameReport('frame:drawn', () => {
    endHearing();
    // The browser sends it no press before the window, too, has been drawn with it.
    requestAnimationFrame(() => requestAnimationFrame(() => covers.remove()));
  });
}

/** Another page has come first, such as one that was opened before and took long: it gets nothing of what is written for the new one. */
function waitsForNewPage(): boolean {
  if (newPage !== 'asked') return false;
  if (!waiting?.signal.aborted) return true;
  dropLetters();
  return false;
}

/** Letters that were typed for the page wait for it, or follow each other into it. */
export const isWritingAhead = (): boolean => presses.length > 0 || isTypingInPage();

/** The page is there, and no place in it takes letters. */
export function leaveLetters(): void {
  if (waitsForSearch(leaveLetters) || waitsForNewPage()) return;
  if (!presses.length) {
    dropLetters();
    return;
  }
  state = 'leaves';
  endAtPause();
}

/** A page can be there before its search has opened. `goOn` is called after that. */
function waitsForSearch(goOn: () => void): boolean {
  const opening = waiting;
  if (search) setTimeout(() => waiting === opening && goOn());
  return search !== null;
}

function endAtPause(): void {
  openAllToPresses();
  clearTimeout(timer);
  const isOffered = state === 'takes-next';
  timer = setTimeout(() => {
    dropLetters();
    if (isOffered) offerKeyboard();
  }, NOTICED_MS);
}

function keep(press: Press | null, event: Event): boolean {
  if (askedIn?.isConnected) {
    if (event instanceof KeyboardEvent && event.key === 'Escape') return false;
  } else if (isTextEntry(document.activeElement) || isDialogOpen()) {
    dropLetters();
    return false;
  }
  if (search) return keepForSearch(press, event);
  if (press === null) return isCommand(event) && leaveFor(event as KeyboardEvent);
  // Whoever has pressed the name of a page that is on its way, or words beside it, still writes in a new one, but replaces nothing there.
  if (isPressedBeside() && (newPage === 'none' || selectsAll(event))) {
    leaveWaiting();
    return false;
  }
  // Before the first word, a space, Enter or an arrow is for the button that has the keyboard.
  if (!presses.length && event instanceof KeyboardEvent && !isForPage(event)) return false;
  if (press) presses.push(press);
  if (state !== 'coming') endAtPause();
  return true;
}

function isForPage(event: KeyboardEvent): boolean {
  return letterOf(event).trim() !== '' || event.ctrlKey || event.metaKey;
}

/** What follows a command is meant for what that opens, as a search. To save or to copy opens nothing. */
function leaveFor(event: KeyboardEvent): boolean {
  if (isPressed(event, 'save') || copies(event)) return false;
  if (isSearch(event)) {
    // After it, the person writes in the page, not where they have chosen that.
    (document.activeElement as HTMLElement | null)?.blur();
    if (!openFile.get()) {
      search = { asked: event, presses: [] };
      return true;
    }
  }
  leaveWaiting();
  return false;
}

function keepForSearch(press: Press | null, event: Event): boolean {
  if (event instanceof KeyboardEvent && event.key === 'Escape') search = null;
  else if (press) addPress(search!.presses, press);
  return true;
}

function isSearch(event: KeyboardEvent): boolean {
  return commandLetter(event) === 'f' && event.ctrlKey !== event.metaKey && !event.altKey && !event.shiftKey;
}
