// Somebody may write on as a dialog comes up by itself. What they write is meant for the place where they were: for its first
// seconds, the dialog leaves them the keyboard, and goes with the next key. Whoever writes on later is answered by the
// dialog: it goes, and their keys are pressed where they were.
import { type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isTextEntry } from '../core/phone/typing.ts';
import { editorFrame, toEditorFrame } from '../editor/frame/frame-target.ts';
import { onFrameReport } from '../editor/reports/frame-reports.ts';
import { returnKeyboard } from '../editor/view/keyboard-return.ts';
import { collectPresses, letterOf, usesInputMethod } from '../editor/view/page-presses.ts';
import { pressAtKeyboard } from '../editor/view/typed-after-enter.ts';

/** By then they have seen that something has come. */
export const NOTICED_MS = 3000;

/**
 * To be called by what draws the dialog, with something in it. Answers whether the keyboard is still where they write: the
 * dialog mustn't take it yet. `isUnasked` is false for one that a press has led to: that has the keyboard at once.
 */
export function useWrittenThrough(
  within: RefObject<Element | null>,
  close: () => void,
  isUnasked = true,
): boolean {
  // While it is drawn for the first time, it hasn't taken the keyboard yet.
  const [wasWriting] = useState(() => {
    const { activeElement: at } = document;
    return isUnasked && (at instanceof HTMLIFrameElement || isTextEntry(at) || isPageWaiting());
  });
  const [isNoticed, setNoticed] = useState(!wasWriting);
  const isLeft = useRef(false);
  const leave = useEffectEvent(() => {
    if (isLeft.current) return;
    isLeft.current = true;
    flushSync(close);
  });

  useLayoutEffect(() => {
    if (isNoticed) return;
    if (isPageWaiting()) returnKeyboard();
    const stop = new AbortController();
    const { signal } = stop;
    const notice = (): void => setNoticed(true);
    const timer = setTimeout(notice, NOTICED_MS);
    // Before the press takes the keyboard: it is known then where it goes back to.
    addEventListener('pointerdown', notice, { capture: true, signal });
    const onKey = (event: KeyboardEvent): void => {
      if (/^(?:Shift|Control|Alt|Meta)$/.test(event.key)) return;
      if (event.key === 'Escape') stopHere(event);
      leave();
    };
    addEventListener('keydown', onKey, { capture: true, signal });
    // The page tells of its next key. Escape does nothing else there.
    toEditorFrame('shell:popover', { isOpen: true });
    const endReports = onFrameReport('close-context-menu', () => leave());
    return () => {
      clearTimeout(timer);
      stop.abort();
      endReports();
      toEditorFrame('shell:popover', { isOpen: false });
    };
  }, [isNoticed]);

  // Together with the dialog that takes the keyboard: there is no letter in between.
  useLayoutEffect(() => {
    if (!wasWriting || !isNoticed) return;
    let ahead = '';
    const take = (event: KeyboardEvent): void => {
      const { activeElement: at } = document;
      const dialog = within.current?.closest('[role="dialog"]');
      // Whoever writes in one of its fields has turned to it for good.
      if (isTextEntry(at) && dialog?.contains(at)) {
        removeEventListener('keydown', take, true);
        return;
      }
      const key = event.key === 'Backspace' ? '\b' : letterOf(event);
      // Whoever has turned to one of its buttons presses it by Enter or a space, and by nothing else.
      const isAtButton = at !== dialog;
      if (!key || (isAtButton && /^\s$/.test(key))) return;
      // By itself, a space may be meant for a button. The next word brings it along.
      if (/^\s$/.test(key)) {
        ahead += key;
        return;
      }
      removeEventListener('keydown', take, true);
      stopHere(event);
      if (usesInputMethod()) leave();
      else {
        collectPresses(ahead + key, (presses) => {
          leave();
          // Where the keyboard has gone back to.
          pressAtKeyboard(presses);
        });
      }
    };
    addEventListener('keydown', take, true);
    return () => removeEventListener('keydown', take, true);
  }, [wasWriting, isNoticed, within]);
  return !isNoticed;
}

/** Whoever has a page before them and nothing else in hand writes in it. */
function isPageWaiting(): boolean {
  const { activeElement: at } = document;
  return (!at || at === document.body) && editorFrame() !== null;
}

function stopHere(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
