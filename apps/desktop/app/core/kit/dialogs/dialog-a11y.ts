// The keyboard behaviour of a modal dialog: focus moves in, Tab stays inside, Escape closes, and focus goes back to
// where it came from.

import { type RefObject, useEffect } from 'react';
import { isTextEntry } from '../../phone/typing.ts';
import { focusables, nextFocus } from './focus.ts';

export interface DialogA11yOptions {
  onClose(): void;
  initialFocusRef?: RefObject<HTMLElement | null>;
  enabled?: boolean;
}

export function useDialogA11y(dialog: RefObject<HTMLElement | null>, options: DialogA11yOptions): void {
  const { enabled = true } = options;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the callbacks are those of the moment it opened.
  useEffect(() => {
    if (enabled && dialog.current) return holdKeyboard(dialog.current, options);
  }, [enabled]);
}

/** Installs the behaviour on an open dialog. Gives the function that ends it and gives focus back. */
export function holdKeyboard(dialog: HTMLElement, options: DialogA11yOptions): () => void {
  const trigger = document.activeElement;
  const moveIn = requestAnimationFrame(() => {
    let target = options.initialFocusRef?.current ?? focusables(dialog)[0] ?? dialog;
    if (target !== dialog && touchOnly() && isTextEntry(target)) target = dialog;
    focusOn(target, dialog);
  });

  const onKey = (event: KeyboardEvent): void => {
    const target = event.target instanceof Element ? event.target : null;
    if (target && !dialog.contains(target) && target.closest('[aria-modal="true"]')) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      options.onClose();
    } else if (event.key === 'Tab') {
      event.preventDefault();
      const list = focusables(dialog);
      const place = list.indexOf(document.activeElement as HTMLElement);
      focusOn(list[nextFocus(place, list.length, event.shiftKey)] ?? dialog, dialog);
    }
  };
  document.addEventListener('keydown', onKey, true);

  return () => {
    cancelAnimationFrame(moveIn);
    document.removeEventListener('keydown', onKey, true);
    if (trigger instanceof HTMLElement && trigger.isConnected) trigger.focus();
  };
}

function focusOn(target: HTMLElement, dialog: HTMLElement): void {
  if (target === dialog && !dialog.hasAttribute('tabindex')) dialog.tabIndex = -1;
  target.focus();
}

/** A device that is only touched opens its keyboard over the dialog when a field takes focus. */
function touchOnly(): boolean {
  return matchMedia('(pointer: coarse)').matches && !matchMedia('(any-pointer: fine)').matches;
}
