// Keys and pastes that the shell hears though they are meant for the page: it isn't there yet, something beside it has just closed,
// or the browser has taken the keyboard from it. Whoever keeps some has them pressed there in their order, and in their order
// with everything else that the page is sent.
//
//   hearPresses(take, signal)   before anybody else; `take` answers whether it was meant for the page
//   pressInPage(presses)        what was kept
//
// `type-in-page.ts` does both from now on, until the page has the keyboard itself.
import { commandLetter } from '#shared/frame/command-letter.ts';
import { pastedBy } from '#shared/frame/dom/pasted-again.ts';
import type { Pasted } from '#shared/frame/pasted.ts';
import { namedKeyLetter } from '#shared/frame/typed-keys.ts';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { type SendToFrame, toEditorFrame } from '../frame/frame-target.ts';

/** What was typed, as `typed-keys.ts` writes it, or pasted. */
export type Press = string | Pasted;

/** As `typed-keys.ts` writes it. */
export const ESCAPE = '\uE007';

/** Longer than between two letters of a word: on its way to the page, the browser would lose the next one. */
export const PAUSE_MS = 200;

/**
 * `take` is given null for a key that the page can't be given later, and an empty text for one that does nothing by itself, as Shift.
 * What it takes, nobody else hears.
 */
export function hearPresses(
  take: (press: Press | null, event: KeyboardEvent | ClipboardEvent) => boolean,
  signal: AbortSignal,
  isMeant: (event: Event) => boolean = () => true,
): void {
  const hear = (event: KeyboardEvent | ClipboardEvent) => {
    if (!isMeant(event)) return;
    const press = event instanceof KeyboardEvent ? pressOf(event) : pastedBy(event);
    if (!take(press, event)) return;
    // The browser tells of a paste only if it may go on with its keys.
    if (press !== '') event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', hear, { capture: true, signal });
  addEventListener('paste', hear, { capture: true, signal });
}

export function pressOf(event: KeyboardEvent): string | null {
  const isPaste = event.ctrlKey !== event.metaKey && !event.altKey && commandLetter(event) === 'v';
  if (isPaste || /^(?:Shift|Control|Alt|AltGraph|Meta)$/.test(event.key)) return '';
  return namedKeyLetter(event) || letterOf(event) || null;
}

/** What the key writes; empty for one that does something else. */
export function letterOf(event: KeyboardEvent): string {
  const { key, ctrlKey, metaKey, altKey } = event;
  const letter = key === 'Enter' ? '\n' : key;
  if (letter.length !== 1) return '';
  // These are held to write what has no key of its own.
  const writesOther = event.getModifierState('AltGraph') || (altKey && !ctrlKey && isAppleSystem(navigator));
  return writesOther || !(ctrlKey || metaKey || altKey) ? letter : '';
}

/** It works only where text is: here, its keys have their Latin letters, and nothing can be pressed for it elsewhere. */
export function usesInputMethod(): boolean {
  return [document.documentElement.lang, navigator.language].some((lang) => /^(?:ja|ko|yue|zh)\b/.test(lang));
}

/** A key with Control or the like: it opens or does something, and what follows is meant for that. */
export function isCommand(event: Event): boolean {
  if (!(event instanceof KeyboardEvent) || event.getModifierState('AltGraph')) return false;
  const { key, ctrlKey, metaKey, altKey } = event;
  return (ctrlKey || metaKey || altKey) && !/^(?:Control|Meta|Alt)/.test(key);
}

export const selectsAll = (event: Event): boolean => commands(event, 'a');

export const copies = (event: Event): boolean => commands(event, 'c');

function commands(event: Event, letter: string): boolean {
  return isCommand(event) && commandLetter(event as KeyboardEvent) === letter;
}

export function pressInPage(presses: readonly Press[], send: SendToFrame = toEditorFrame): void {
  for (const press of inRuns(presses)) {
    if (typeof press === 'string') send('toolbar:action', { command: 'pressKeys', value: press });
    else send('page:paste', press);
  }
}

/** Each key by itself. */
export function singly(presses: readonly Press[]): Press[] {
  return presses.flatMap<Press>((press) =>
    typeof press === 'string' ? (press.match(ONE_KEY) ?? []) : [press],
  );
}

const ONE_KEY = /[\uE020-\uE02F]*./gsu;

/** Letters that follow each other are one text. */
function inRuns(presses: readonly Press[]): Press[] {
  const runs: Press[] = [];
  for (const press of presses) {
    const last = runs.at(-1);
    if (typeof press === 'string' && typeof last === 'string') runs[runs.length - 1] = last + press;
    else if (press !== '') runs.push(press);
  }
  return runs;
}

/**
 * What the person types until they pause is meant for another place, and goes there in one piece. `begun` has come already. A
 * Backspace takes back a letter of it, or else is the other place's.
 */
export function collectPresses(begun: string, give: (presses: Press[]) => void): void {
  const stop = new AbortController();
  const presses: Press[] = [begun];
  const leave = () => {
    clearTimeout(timer);
    stop.abort();
    give(inRuns(presses));
  };
  let timer = setTimeout(leave, PAUSE_MS);
  hearPresses((press, event) => {
    if (press === null && !isCommand(event)) return true;
    clearTimeout(timer);
    if (press === null) {
      leave();
      return false;
    }
    timer = setTimeout(leave, PAUSE_MS);
    addPress(presses, press);
    return true;
  }, stop.signal);
}

/** Without a letter that the press takes back. */
export function addPress(presses: Press[], press: Press): void {
  const last = presses.at(-1);
  const isTakenBack = press === '\b' && typeof last === 'string' && /[^\b\t\n\uE000-\uE0FF]$/.test(last);
  if (isTakenBack) presses[presses.length - 1] = last.slice(0, -1);
  else if (typeof press === 'string' && typeof last === 'string') presses[presses.length - 1] = last + press;
  else presses.push(press);
}

/** For a text that isn't the page's: what was written, with "\n" for Enter and "\b" for a Backspace that goes further back. */
export function textOf(presses: readonly Press[]): string {
  return presses
    .map((press) => (typeof press === 'string' ? press.replace(NAMED, '') : (press.texts['text/plain'] ?? '')))
    .join('');
}

const NAMED = /[\uE020-\uE02F]+.|[\uE000-\uE0FF]|\t/gsu;
