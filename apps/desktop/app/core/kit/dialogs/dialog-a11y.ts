// The keyboard behaviour of a modal dialog: focus moves in, Tab stays inside, Escape closes, and focus goes back to
// where it came from, or to the open page.

import { type RefObject, useLayoutEffect } from 'react';
import { keyOf } from '#shared/frame/key-of.ts';
import { isTextEntry } from '../../phone/typing.ts';
import { isTouchOnly } from '../media-query.ts';
import { focusables, nextFocus } from './focus.ts';
import { goBackTo, keyboardPlace } from './keyboard-place.ts';

export interface DialogA11yOptions {
  onClose(): void;
  initialFocusRef?: RefObject<HTMLElement | null>;
  enabled?: boolean;
}

export function useDialogA11y(dialog: RefObject<HTMLElement | null>, options: DialogA11yOptions): void {
  const { enabled = true } = options;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the callbacks are those of the moment it opened.
  useLayoutEffect(() => {
    if (enabled && dialog.current) return holdKeyboard(dialog.current, options);
  }, [enabled]);
}

/** The open dialogs; the one opened last lies on top. */
const openDialogs: HTMLElement[] = [];

/** Installs the behaviour on an open dialog. Gives the function that ends it and gives focus back. */
export function holdKeyboard(dialog: HTMLElement, options: DialogA11yOptions): () => void {
  const place = keyboardPlace();
  openDialogs.push(dialog);
  const firstTarget = (): HTMLElement => {
    const target = options.initialFocusRef?.current ?? focusables(dialog)[0] ?? dialog;
    return isTouchOnly() && isTextEntry(target) ? dialog : target;
  };
  let nextFrame: number | null = null;
  // From a page beneath, at once: the next key is meant for the dialog, and would be written there. Otherwise a picture
  // later: the key that opened the dialog would go on to press its first button.
  if (place.element instanceof HTMLIFrameElement) moveIn();
  else nextFrame = requestAnimationFrame(moveIn);
  function moveIn(): void {
    if (nextFrame !== null) cancelAnimationFrame(nextFrame);
    nextFrame = null;
    const focused = document.activeElement;
    // Whoever was quicker than this picture stays where they are.
    const isElsewhere = focused === dialog || !dialog.contains(focused);
    const isThere = isTextEntry(focused) ? !isTouchOnly() : focused !== place.element;
    if (isElsewhere || !isThere) focusOn(firstTarget(), dialog);
  }

  const onKey = (event: KeyboardEvent): void => {
    const key = keyOf(event);
    const target = event.target instanceof Element ? event.target : null;
    // A menu that was opened from here stands beside the dialog, and has its own keys.
    if (target && !dialog.contains(target) && target.closest('[aria-modal="true"], [role="menu"]')) return;
    // What had the focus may be gone: the key is then meant for the dialog on top.
    if (!dialog.contains(target) && openDialogs.at(-1) !== dialog) return;
    if (nextFrame !== null) {
      const isBeneath = !dialog.contains(target) && !isTextEntry(target);
      const isPress = key === 'Enter' || key === ' ';
      // Whoever types faster than the screen is drawn loses no letter.
      if (isTextEntry(firstTarget()) || (isBeneath && !isPress)) moveIn();
      // Nobody has seen the dialog yet: a second press would open it once more.
      else if (isBeneath) {
        event.preventDefault();
        event.stopPropagation();
      }
    }
    // The browser closes what has opened inside first.
    if (key === 'Escape' && dialog.querySelector(':popover-open')) return;
    if (key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      options.onClose();
    } else if (key === 'Tab' && (event.shiftKey || !target?.matches(TAKES_TAB))) {
      event.preventDefault();
      const list = focusables(dialog);
      const place = list.indexOf(document.activeElement as HTMLElement);
      focusOn(list[nextFocus(place, list.length, event.shiftKey)] ?? dialog, dialog);
    }
  };
  document.addEventListener('keydown', onKey, true);

  // The scripts of a page beneath may take the keyboard whenever they like.
  const { activeElement: first } = document;
  let last = first instanceof HTMLElement && dialog.contains(first) ? first : dialog;
  const noteFocus = ({ target }: FocusEvent): void => {
    if (target instanceof HTMLElement && dialog.contains(target)) last = target;
  };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const takeBack = (): void => {
    // The frame has the focus only after this event.
    timer = setTimeout(() => {
      const { activeElement: now } = document;
      const isTaken = now instanceof HTMLIFrameElement && !now.closest('[aria-modal="true"]');
      if (isTaken && openDialogs.at(-1) === dialog) focusOn(last.isConnected ? last : dialog, dialog);
    });
  };
  document.addEventListener('focusin', noteFocus);
  window.addEventListener('blur', takeBack);

  return () => {
    clearTimeout(timer);
    document.removeEventListener('focusin', noteFocus);
    window.removeEventListener('blur', takeBack);
    if (nextFrame !== null) cancelAnimationFrame(nextFrame);
    document.removeEventListener('keydown', onKey, true);
    openDialogs.splice(openDialogs.indexOf(dialog), 1);
    goBackTo(place, dialog);
  };
}

/** A field in which Tab takes what is offered there. */
const TAKES_TAB = '[data-takes-tab]';

function focusOn(target: HTMLElement, dialog: HTMLElement): void {
  if (target === dialog && !dialog.hasAttribute('tabindex')) dialog.tabIndex = -1;
  target.focus();
}
