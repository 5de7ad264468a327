// How long the card over the page stays open, and which keys it takes meanwhile. It isn't modal: a press anywhere else
// closes it and does what it does there.
import { type RefObject, useEffect, useRef } from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { keyOf } from '#shared/frame/key-of.ts';

export interface MenuLife {
  menu: RefObject<HTMLElement | null>;
  /** The field for requests to Vyr, while it is shown. */
  promptField: RefObject<HTMLElement | null>;
  /** A request from this menu is running. */
  isRunning: boolean;
  onClose(): void;
  /** The person wants to write a request. */
  onAsk(): void;
}

/** After a file dialog the window is given the keyboard back before the dialog is really gone. */
const DIALOG_ENDS_MS = 300;

export function useMenuLife(life: MenuLife): void {
  const now = useRef(life);
  now.current = life;
  useEffect(() => {
    let hasFileDialog = false;
    const { menu } = now.current;
    const onPress = ({ target }: MouseEvent) => {
      if (!menu.current?.contains(target as Node) && !isInFontList(target)) now.current.onClose();
    };
    const onKey = (event: KeyboardEvent) => {
      if (keyOf(event) === 'Escape' && !isInFontList(event.target)) {
        event.preventDefault();
        event.stopPropagation();
        now.current.onClose();
      } else if (isAskKey(event) && now.current.promptField.current) {
        event.preventDefault();
        event.stopPropagation();
        now.current.onAsk();
        now.current.promptField.current.focus();
      }
    };
    const onBlur = () => {
      if (!hasFileDialog && !now.current.isRunning) now.current.onClose();
    };
    const onFocus = () => {
      if (hasFileDialog) setTimeout(() => (hasFileDialog = false), DIALOG_ENDS_MS);
    };
    const onClick = ({ target }: MouseEvent) => {
      if (target instanceof HTMLInputElement && target.type === 'file' && menu.current?.contains(target)) {
        hasFileDialog = true;
      }
    };
    document.addEventListener('mousedown', onPress);
    document.addEventListener('keydown', onKey, true);
    document.addEventListener('click', onClick, true);
    window.addEventListener('blur', onBlur);
    window.addEventListener('focus', onFocus);
    return () => {
      document.removeEventListener('mousedown', onPress);
      document.removeEventListener('keydown', onKey, true);
      document.removeEventListener('click', onClick, true);
      window.removeEventListener('blur', onBlur);
      window.removeEventListener('focus', onFocus);
    };
  }, []);
}

function isAskKey(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, shiftKey, altKey } = event;
  return commandLetter(event) === 'k' && (ctrlKey || metaKey) && !shiftKey && !altKey;
}

/** The font picker opens from the menu but lies beside it, and has keys of its own. */
function isInFontList(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[data-fp-panel], .fp-scrim') !== null;
}
