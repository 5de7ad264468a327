// The way back to the page for everything of the shell that takes the keyboard: a bar, a menu, a panel, a dialog.
//
//   useKeyboardReturn()   in the component that is there while it is open. That is all: when it closes, the person goes on
//                         writing at the caret. A press elsewhere, a field, and a button that was reached by key keep
//                         the keyboard.
//   useReturnToWriting()  the same in a dialog about people, their account or their workspace. The button that opened it is
//                         no place to be, though the dialog gives it the keyboard.
//   sendFromPress(send)   for a command that somebody has pressed beside the page.
//   returnKeyboard()      after anything else that leaves nothing to close.
//   useEscapeToPage()     whoever has gone to a button beside the page is back at the caret with Escape.
//   offerKeyboard()       to a page that has just come.
//   giveKeyboardToReader()  the same for pages that are only read.
//
// The frame's runtime puts the keyboard into the text that was being written (`page-runtime/editing/caret/caret-return.ts`).
import { useEffect, useLayoutEffect, useState } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { goBackTo, isDialogOpen, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, seenFrame } from '../frame/frame-target.ts';
import { isPressedBeside } from './pressed-beside.ts';
import { dropWaitingEnter } from './typed-ahead.ts';

export function useKeyboardReturn(): void {
  // While it is drawn for the first time, nothing in it has taken the keyboard yet.
  const [from] = useState(keyboardPlace);
  // What opened in its place takes the keyboard with the next picture.
  useEffect(
    () => () => queueMicrotask(() => !isDialogOpen() && goBackTo(from, undefined, returnKeyboard)),
    [from],
  );
  useLayoutEffect(() => dropWaitingEnter, []);
}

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

/** What is open closes first; its button keeps the keyboard. `onLeave` closes what would lie over the text. */
export function useEscapeToPage(isOn: boolean, onLeave?: () => void): void {
  useEffect(() => {
    if (!isOn) return;
    const press = (event: KeyboardEvent): void => {
      const { target } = event;
      if (keyOf(event) !== 'Escape' || event.defaultPrevented || isDialogOpen()) return;
      // The browser closes it, after this.
      if (document.querySelector(':popover-open:not([popover="manual"])')) return;
      const isBeside = target instanceof HTMLButtonElement && !target.closest('[role="menu"], [role="dialog"]');
      if (!isBeside) return;
      returnKeyboard();
      onLeave?.();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [isOn, onLeave]);
}

/**
 * Whoever writes in a field, or has opened something, gone to a control or pressed a name beside it while the page was loading, stays
 * there.
 */
export function offerKeyboard(): void {
  if (isPressedBeside()) return;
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
