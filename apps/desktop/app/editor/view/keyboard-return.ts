// The way back to the page for everything of the shell that takes the keyboard: a bar, a menu, a panel, a dialog.
//
//   useKeyboardReturn()   in the component that is there while it is open. That is all: when it closes, the person goes on
//                         writing at the caret. A press elsewhere, a field, and a button that was reached by key keep
//                         the keyboard.
//   useReturnToWriting()  the same in a dialog about people, their account or their workspace. The button that opened it is
//                         no place to be, though the dialog gives it the keyboard.
//   sendFromPress(send)   for a command that somebody has pressed beside the page.
//   returnKeyboard()      after anything else that leaves nothing to close.
//   offerKeyboard()       to a page that has just come.
//   giveKeyboardToReader()  the same for pages that are only read.
//   keepTyping()          before a question that comes up by itself and can't wait.
//
// The frame's runtime puts the keyboard into the text that was being written (`page-runtime/editing/caret/caret-return.ts`).
import { useEffect, useLayoutEffect, useState } from 'react';
import { goBackTo, isDialogOpen, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, seenFrame, toEditorFrame } from '../frame/frame-target.ts';
import { thisOpening } from '../frame/page-opening.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

export function useKeyboardReturn(): void {
  // While it is drawn for the first time, nothing in it has taken the keyboard yet.
  const [from] = useState(keyboardPlace);
  // What opened in its place takes the keyboard with the next picture.
  useEffect(
    () => () => queueMicrotask(() => !isDialogOpen() && goBackTo(from, undefined, returnKeyboard)),
    [from],
  );
  // The report comes as soon as the keyboard has left the page.
  useLayoutEffect(() => {
    if (from.element instanceof HTMLIFrameElement) aheadUntil = performance.now() + ON_ITS_WAY_MS;
    const endReports = onFrameReport('doc:typed-ahead', (report) => {
      takeTypedAhead(report);
      aheadUntil = 0;
      // The letters are drawn by then.
      setTimeout(goOn);
    });
    return () => {
      endReports();
      waiting = null;
    };
  }, [from]);
}

/**
 * For an Enter: letters that were typed before it, while the page had the keyboard, may still be on their way. What is typed after it
 * goes where it leads.
 */
export function afterTypedAhead(act: () => void): void {
  const wait = aheadUntil - performance.now();
  if (wait <= 0) {
    act();
    return;
  }
  const stop = new AbortController();
  const after: KeyboardEvent[] = [];
  const keep = (event: KeyboardEvent) => {
    // Escape leaves the search, with its Enter.
    if (event.key === 'Escape' || !waiting) {
      waiting = null;
      stop.abort();
      return;
    }
    after.push(event);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', keep, { capture: true, signal: stop.signal });
  waiting = () => {
    stop.abort();
    act();
    typeOn(after);
  };
  setTimeout(goOn, wait);
}

/** In the page, if it has the keyboard again, or in a field; else for whoever keeps them for a page that is on its way. */
function typeOn(pressed: readonly KeyboardEvent[]): void {
  const letters = pressed.reduce(
    (typed, event) => (event.key === 'Backspace' ? withoutLast(typed) : typed + letterOf(event)),
    '',
  );
  const { activeElement: place } = document;
  if (letters && place === editorFrame()) {
    toEditorFrame('toolbar:action', { command: 'pressKeys', value: letters });
  } else if (isTextEntry(place)) {
    const words = letters.replaceAll('\b', '');
    // To put in nothing would delete what is selected there.
    if (words) document.execCommand('insertText', false, words);
  } else for (const event of pressed) dispatchEvent(new KeyboardEvent('keydown', event));
}

let aheadUntil = 0;
let waiting: (() => void) | null = null;

function goOn(): void {
  const act = waiting;
  waiting = null;
  act?.();
}

/** A page that is busy longer is waited for no more. */
const ON_ITS_WAY_MS = 500;

export function useReturnToWriting(): void {
  useEffect(
    () => () => {
      queueMicrotask(() => {
        if (!isTextEntry(document.activeElement) && !isDialogOpen()) returnKeyboard();
      });
    },
    [],
  );
}

/** The first letters of a query may have been typed before its field was there, and so may the Escape that leaves it. */
function takeTypedAhead(report: { letters: string; isLeft?: boolean }): void {
  const field = document.activeElement;
  if (!field || taken.has(report)) return;
  if (report.isLeft) {
    taken.add(report);
    leaveLate(field);
    return;
  }
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return;
  // A page's own script can say the same.
  if (typeof report.letters !== 'string' || report.letters.length > MOST_LETTERS) return;
  taken.add(report);
  if (!report.letters) return;
  const isReplaced = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  if (!isReplaced) field.setSelectionRange(0, 0);
  document.execCommand('insertText', false, report.letters);
  field.setSelectionRange(field.value.length, field.value.length);
}

/** Nobody types more before a field is there. */
const MOST_LETTERS = 100;

/** Who has left a search before it was there is writing in the page by now. */
function leaveLate(field: Element): void {
  collectTyping(field instanceof HTMLInputElement ? field.value : '', (letters) => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
    if (letters) toEditorFrame('toolbar:action', { command: 'pressKeys', value: letters });
  });
}

/**
 * What the person types until they pause is meant for another place, and goes there in one piece: letter by letter, those that
 * are typed after it could be faster. `letters` have come already. In what is given, "\n" is Enter, "\t" Tab, and "\b" a Backspace
 * that goes further back than the letters.
 */
export function collectTyping(letters: string, give: (letters: string) => void): void {
  const stop = new AbortController();
  const leave = () => {
    stop.abort();
    give(letters);
  };
  let timer = setTimeout(leave, PAUSE_MS);
  const take = (event: KeyboardEvent) => {
    clearTimeout(timer);
    const letter = event.key === 'Tab' && !event.shiftKey ? '\t' : letterOf(event);
    if (letter || event.key === 'Backspace' || event.key === 'Shift') {
      timer = setTimeout(leave, PAUSE_MS);
      if (letter) letters += letter;
      else if (event.key === 'Backspace') letters = withoutLast(letters);
    } else leave();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  addEventListener('keydown', take, { capture: true, signal: stop.signal });
}

/**
 * A question comes up while the person writes in the page, and has the keyboard before they see it. What they type until they turn
 * to one of its buttons is written in the page, where they were, as soon as the function is called that this answers. It is told
 * whether the page still has the text in which they were writing: in another one, they meant to delete nothing.
 */
export function keepTyping(): (isSameText: boolean) => void {
  const page = thisOpening();
  const stop = new AbortController();
  let letters = '';
  const take = (event: KeyboardEvent) => {
    if (!document.activeElement?.matches('[role="dialog"]')) return;
    if (event.key === 'Backspace') letters = withoutLast(letters);
    else letters += letterOf(event);
  };
  addEventListener('keydown', take, { capture: true, signal: stop.signal });
  return (isSameText) => {
    stop.abort();
    // The last Enter, and a key alone that writes nothing, were meant for the question.
    const typed = letters.replace(/\n+$/, '');
    const value = isSameText ? typed : typed.replace(/^[\b]+/, '');
    if (/[^\s\b]/.test(value)) page.send('toolbar:action', { command: 'pressKeys', value });
  };
}

function withoutLast(letters: string): string {
  return /[^\b\t]$/.test(letters) ? letters.slice(0, -1) : `${letters}\b`;
}

/** What the key writes; empty for one that does something else. */
export function letterOf({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): string {
  const letter = key === 'Enter' ? '\n' : key;
  return letter.length === 1 && !ctrlKey && !metaKey && !altKey ? letter : '';
}

/** Longer than between two letters. */
const PAUSE_MS = 150;

/** Whoever writes in a field, or has opened something or gone to a control while the page was loading, stays there. */
export function offerKeyboard(): void {
  const { activeElement: now } = document;
  const isElsewhere =
    isTextEntry(now) ||
    now?.closest('[role="menu"], [role="dialog"]') ||
    (now?.closest('.lx-desk') && now.matches(':focus-visible'));
  const isOpen = isDialogOpen() || document.querySelector('[data-eb-pop]');
  if (!isElsewhere && !isOpen) returnKeyboard();
}

/** A reader scrolls a page by key as soon as it is seen. Waits for that until the function that it answers is called. */
export function giveKeyboardToReader(): () => void {
  const give = (): void => {
    const { activeElement: now } = document;
    if ((now && now !== document.body) || isDialogOpen()) return;
    isReturning = true;
    seenFrame.get()?.focus({ preventScroll: true });
    isReturning = false;
  };
  give();
  return seenFrame.subscribe(give);
}

/** Several panels may be open. */
const taken = new WeakSet<object>();

/** The person goes on writing where the command acts. Most presses leave the keyboard in the page anyway; a field takes it. */
export function sendFromPress(send: () => void): void {
  if (document.activeElement !== editorFrame()) returnKeyboard();
  send();
}

let isReturning = false;

/** The page takes the keyboard because the shell gives it, not because it was pressed. */
export function isReturningKeyboard(): boolean {
  return isReturning;
}

let isForNextPage = false;

/** Another page is on its way, and the person is writing for that one already: the page that is still open doesn't get the keyboard. */
export function keepKeyboardForNextPage(isKept: boolean): void {
  isForNextPage = isKept;
}

export function isKeptForNextPage(): boolean {
  return isForNextPage;
}

export function returnKeyboard(): void {
  const frame = editorFrame();
  if (!frame || isForNextPage) return;
  isReturning = true;
  frame.focus();
  isReturning = false;
  const returnCaret = caretReturnOf(frame);
  if (returnCaret) returnCaret();
  else frame.send('doc:caret-return');
}

/** Offered by a frame of the shell's own origin: puts the caret back without a message. */
type CaretReturn = { __lxReturnCaretFromInsertMenu?: () => void };

function caretReturnOf(frame: HTMLIFrameElement): (() => void) | null {
  try {
    const view = frame.contentWindow as (Window & CaretReturn) | null;
    return view?.__lxReturnCaretFromInsertMenu?.bind(view) ?? null;
  } catch {
    // The page has an origin of its own.
    return null;
  }
}
