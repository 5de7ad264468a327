// Somebody may write on in the moment in which a dialog comes up by itself. Their letters are meant for the place where they
// wrote: the dialog goes, and they arrive there.
import { type RefObject, useEffectEvent, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { isTextEntry } from '../core/phone/typing.ts';
import { editorFrame, toEditorFrame } from '../editor/frame/frame-target.ts';
import { collectTyping, letterOf } from '../editor/view/keyboard-return.ts';

/** To be called by what draws the dialog, with something in it. */
export function useWrittenThrough(within: RefObject<Element | null>, close: () => void): void {
  // While it is drawn for the first time, it hasn't taken the keyboard yet.
  const [wasWriting] = useState(() => {
    const { activeElement: at } = document;
    // Whoever has a page before them and nothing else in hand writes in it.
    const isFree = !at || at === document.body;
    return at instanceof HTMLIFrameElement || isTextEntry(at) || (isFree && editorFrame() !== null);
  });
  const leave = useEffectEvent(() => flushSync(close));
  // Together with the dialog that takes the keyboard: there is no letter in between.
  useLayoutEffect(() => {
    if (!wasWriting) return;
    let ahead = '';
    const take = (event: KeyboardEvent): void => {
      const letter = letterOf(event);
      // Whoever has turned to one of its buttons has seen it.
      const isAtButton = document.activeElement !== within.current?.closest('[role="dialog"]');
      if (!letter || isAtButton) return;
      // By itself, a space may be meant for a button. The next word brings it along.
      if (!letter.trim()) {
        ahead += letter;
        return;
      }
      removeEventListener('keydown', take, true);
      event.preventDefault();
      event.stopImmediatePropagation();
      collectTyping(ahead + letter, (letters) => {
        leave();
        writeOn(letters);
      });
    };
    addEventListener('keydown', take, true);
    return () => removeEventListener('keydown', take, true);
  }, [wasWriting, within]);
}

/** Where the keyboard has gone back to. */
function writeOn(letters: string): void {
  if (isTextEntry(document.activeElement)) document.execCommand('insertText', false, letters);
  else toEditorFrame('toolbar:action', { command: 'insertText', value: letters });
}
