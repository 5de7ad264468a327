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
//
// The frame's runtime puts the keyboard into the text that was being written (`page-runtime/editing/caret/caret-return.ts`).
import { useEffect, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { goBackTo, isDialogOpen, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, seenFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { collectPresses, pressInPage } from './page-presses.ts';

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
      putInTypedAhead(report);
      aheadUntil = 0;
      // The letters are drawn by then.
      setTimeout(goOn);
    });
    return () => {
      endReports();
      const { drop } = waiting ?? {};
      waiting = null;
      drop?.();
    };
  }, [from]);
}

/**
 * For an Enter: letters that were typed before it, while the page had the keyboard, may still be on their way. `drop` is called when
 * the field has gone before they came. Nothing is done any more once the function is called that this answers.
 */
export function afterTypedAhead(act: () => void, drop: () => void): () => void {
  const wait = aheadUntil - performance.now();
  if (wait <= 0) {
    act();
    return () => {};
  }
  const enter = { act, drop };
  waiting = enter;
  setTimeout(goOn, wait);
  return () => {
    if (waiting === enter) waiting = null;
  };
}

/** `performance.now()` until which the page may still tell what was typed there. */
let aheadUntil = 0;
let waiting: { act(): void; drop(): void } | null = null;

function goOn(): void {
  const enter = waiting;
  waiting = null;
  // As after a key: what it leads to is drawn before anybody looks where the keyboard is.
  if (enter) flushSync(enter.act);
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
function putInTypedAhead(report: TypedAhead): void {
  const field = document.activeElement;
  const isField = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  if (!field || !(report.isLeft || isField)) return;
  const letters = takeTypedAhead(report);
  if (report.isLeft && letters !== null) leaveLate(field);
  if (report.isLeft || !isField || !letters) return;
  const isReplaced = field.selectionStart === 0 && field.selectionEnd === field.value.length;
  if (!isReplaced) field.setSelectionRange(0, 0);
  document.execCommand('insertText', false, letters);
  field.setSelectionRange(field.value.length, field.value.length);
}

type TypedAhead = FrameToHost['doc:typed-ahead'];

/** The letters, once; null when somebody has them already, or for what only a page's own script can say. */
export function takeTypedAhead(report: TypedAhead): string | null {
  const { letters } = report;
  const isTyped = typeof letters === 'string' && letters.length <= MOST_LETTERS && !/\p{C}/u.test(letters);
  if (taken.has(report) || !isTyped) return null;
  taken.add(report);
  return letters;
}

/** Nobody types more before a field is there. */
const MOST_LETTERS = 100;

/** Who has left a search before it was there is writing in the page by now. */
function leaveLate(field: Element): void {
  collectPresses(field instanceof HTMLInputElement ? field.value : '', (presses) => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
    pressInPage(presses);
  });
}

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

const keepers = new Set<object>();

/**
 * What the person types is heard here, and is meant for another page or a dialog that is on its way, or follows the rest into the
 * page: that doesn't get the keyboard until the function is called that this answers.
 */
export function keepKeyboardHere(): () => void {
  const keeper = {};
  keepers.add(keeper);
  return () => void keepers.delete(keeper);
}

/** By how many. */
export function keyboardKeepers(): number {
  return keepers.size;
}

export function returnKeyboard(): void {
  const frame = editorFrame();
  if (!frame || keepers.size > 0) return;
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
