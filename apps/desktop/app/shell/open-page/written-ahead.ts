// Somebody asks for a page and writes at once. What they write belongs to that page: it waits for it, and goes to no other.
//
//   keepLettersFor(make)       a new page is asked for, and being made
//   keepLettersForOpening()    a page begins to open
//   takeLetters()              it is there: `first-words.ts` writes them in it
//   dropLetters()              it doesn't come
import { isPressed, pressedOf } from '#shared/frame/shortcuts.ts';
import { searchLetter } from '#shared/frame/typed-keys.ts';
import { editorFrame } from '../../editor/frame/frame-target.ts';
import { coverPages, uncoverPages } from '../../editor/frame/page-cover.ts';
import { hearForPage } from '../../editor/view/hear-for-page.ts';
import { offerKeyboard } from '../../editor/view/keyboard-return.ts';
import { ESCAPE, isCommand, letterOf, type Press, pressOf } from '../../editor/view/page-presses.ts';
import { hearPressesBeside } from '../../editor/view/pressed-beside.ts';
import { isTypingInPage, stopTypingInPage } from '../../editor/view/type-in-page.ts';
import { openFile } from './open-file.ts';

/** Whoever presses something in the page that is still open, so long after they have asked for a new one, goes on there. */
const LEAVES_WITHIN_MS = 3000;

export interface Letters {
  /** What their page holds: it is made for the person just now, empty or from a template, or was there before. */
  page: 'empty' | 'template' | 'old';
  presses: Press[];
  /** The key that has asked for a search of the page, and what was typed for that. */
  search: Press[];
}

interface Awaited extends Letters {
  path?: string;
  /** The dialog in which it was asked for. That stays until the page is there, and takes no letters any more. */
  askedIn?: Element | null;
}

/** A new page that is being made. */
let made: Awaited | null = null;
/** The page that is on its way to the screen. */
let opening: Awaited | null = null;
/** The one of these for which the person types now; null once they have turned to something else. */
let heardFor: Awaited | null = null;
let hearing = new AbortController();

/** `make` opens the page by `openWhenMade`. It answers null when none is made, also to a second press while one is. */
export async function keepLettersFor(
  make: () => Promise<string | null>,
  { hasWords = false } = {},
): Promise<string | null> {
  const isFirst = made === null;
  made ??= waitFor(hasWords ? 'template' : 'empty');
  made.askedIn = document.activeElement?.closest('[aria-modal="true"]');
  hear(made);
  if (!made.askedIn) queueMicrotask(leaveButton);
  coverPages(LEAVES_WITHIN_MS);
  const asked = made;
  const path = await make();
  if (isFirst && made === asked) {
    // It isn't there, or the person has gone on to another place since: the keys are theirs again.
    made = null;
    letGo(asked);
    if (!path) offerKeyboard();
  }
  return path;
}

/** The new page for which the person waits, to be told from others. */
export const newPageAhead = (): object | null => made;

/** It is made, and opens next. */
export function openNewPage(path: string): void {
  if (made) opening = Object.assign(made, { path });
  made = null;
}

/** The person has asked for this page. `pressed` came before. */
export function keepLettersForOpening(path: string, pressed: readonly KeyboardEvent[] = []): void {
  if (opening?.path !== path) opening = waitFor('old', path);
  // A new one was asked for before, and the person may have turned to something else since.
  if (opening.page === 'old') hear(opening);
  coverPages();
  for (const event of pressed) if (heardFor) keep(heardFor, pressOf(event), event);
}

/** The page that was on its way doesn't come. */
export function dropLetters(): void {
  letGo(opening);
  opening = null;
}

/** What was typed for the page that has just come, once. `isLeft`: the person types for something else by now. */
export function takeLetters(): Letters & { isLeft: boolean } {
  const letters = opening ?? waitFor('old');
  const isLeft = heardFor !== opening;
  dropLetters();
  return { ...letters, isLeft };
}

/** Letters that were typed for the page wait for it, or follow each other into it. */
export const isWritingAhead = (): boolean => Boolean(opening?.presses.length) || isTypingInPage();

const waitFor = (page: Letters['page'], path?: string): Awaited => ({ page, path, presses: [], search: [] });

/** The page isn't waited for any more. Whoever types for another one by now goes on. */
function letGo(page: Awaited | null): void {
  if (heardFor && heardFor !== page) return;
  leave();
  uncoverPages();
}

/** What the person types from now on is meant for something else. What they have typed before is still their page's. */
function leave(): void {
  heardFor = null;
  hearing.abort();
}

function hear(page: Awaited): void {
  leave();
  stopTypingInPage();
  hearPressesBeside();
  heardFor = page;
  hearing = new AbortController();
  const take = (press: Press | null, event: Event) => keep(page, press, event);
  hearForPage({ take, leave, isOld: page.page === 'old', closing: page.askedIn }, hearing.signal);
  // The menu that was pressed would give it back to the page that is still open.
  if (document.activeElement === editorFrame()) editorFrame()?.blur();
}

/** The menu that was pressed closes first, and gives the keyboard back to the button that has opened it: one more Enter would open it again. */
function leaveButton(): void {
  const { activeElement: now } = document;
  if (now instanceof HTMLButtonElement) now.blur();
}

/** Beside the searches. */
const OPENING = ['print', 'shortcuts', 'link', 'comment'] as const;

/** Answers whether it is meant for the page. */
function keep({ presses, search, askedIn }: Awaited, press: Press | null, event: Event): boolean {
  if (askedIn?.isConnected && press === ESCAPE) return false;
  if (search.length) {
    if (press) search.push(press);
    return true;
  }
  if (press === null && isCommand(event)) {
    // Most open nothing, or are another program's: what follows is still the page's.
    if (!searchLetter(event as KeyboardEvent) && !pressedOf(event as KeyboardEvent, OPENING)) return false;
    // The page that is still open has a search of its own. What follows any other of these is meant for what that opens.
    if (openFile.get() || !isPressed(event as KeyboardEvent, 'find')) {
      leave();
      return false;
    }
    search.push(searchLetter(event as KeyboardEvent));
    // After it, the person writes in the page, not where they have chosen that.
    (document.activeElement as HTMLElement | null)?.blur();
    return true;
  }
  // Before the first word, a space, Enter or an arrow is for the button that has the keyboard.
  const isForButton =
    event instanceof KeyboardEvent && !letterOf(event).trim() && !event.ctrlKey && !event.metaKey;
  if (press === null || (isForButton && !presses.length)) return false;
  if (press) presses.push(press);
  return true;
}
