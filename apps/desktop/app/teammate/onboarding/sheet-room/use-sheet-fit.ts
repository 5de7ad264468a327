// Keeps a sheet of the first run in the part of the window that can be seen, and the field with the keyboard in the sheet's.
import { type RefObject, useEffect } from 'react';
import { revealInSheet } from './reveal.ts';
import './sheet-room.css';
import { holdViewportVars } from './viewport-vars.ts';

/** The keyboard on the screen has come by then. */
const KEYBOARD_MS = 300;

export function useSheetFit(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const release = holdViewportVars();
    const { current: sheet } = box;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = ({ target }: FocusEvent): void => {
      clearTimeout(timer);
      const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
      if (isField)
        timer = setTimeout(() => target.isConnected && revealInSheet(target, { reason: 'field' }), KEYBOARD_MS);
    };
    sheet?.addEventListener('focusin', follow);
    return () => {
      release();
      clearTimeout(timer);
      sheet?.removeEventListener('focusin', follow);
    };
  }, [box]);
}
