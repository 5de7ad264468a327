// A row of buttons that Tab reaches as one thing: inside it, arrow keys move from button to button and around the ends. A field
// among them is passed from the ends of its text.
import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';

export interface ArrowRow<E extends HTMLElement> {
  ref: RefObject<E | null>;
  onKeyDown(event: KeyboardEvent<HTMLElement>): void;
}

export function useArrowRow<E extends HTMLElement = HTMLDivElement>(): ArrowRow<E> {
  const row = useRef<E>(null);
  useLayoutEffect(() => {
    const buttons = buttonsOf(row.current);
    reachByTab(buttons, buttons.find((button) => button.dataset.tabStop !== undefined) ?? buttons[0]);
  });
  return {
    ref: row,
    onKeyDown(event) {
      const buttons = buttonsOf(row.current);
      const place = buttons.indexOf(document.activeElement as HTMLElement);
      const isRtl = document.documentElement.dir === 'rtl';
      const next = {
        [isRtl ? 'ArrowLeft' : 'ArrowRight']: place + 1,
        [isRtl ? 'ArrowRight' : 'ArrowLeft']: place - 1,
        Home: 0,
        End: buttons.length - 1,
      }[event.key];
      if (place === -1 || next === undefined || movesInField(event)) return;
      event.preventDefault();
      event.stopPropagation();
      const button = buttons.at(next % buttons.length);
      reachByTab(buttons, button);
      button?.focus();
    },
  };
}

function buttonsOf(row: HTMLElement | null): HTMLElement[] {
  return [...(row?.querySelectorAll<HTMLElement>('button:enabled, input[type="text"]:enabled') ?? [])];
}

/** Fields have their figures written from left to right in every language. */
function movesInField({ key, target }: KeyboardEvent): boolean {
  if (!(target instanceof HTMLInputElement)) return false;
  const { selectionStart: from, selectionEnd: to, value } = target;
  const isWhole = from === 0 && to === value.length;
  const isAtEnd = from === to && from === (key === 'ArrowLeft' ? 0 : value.length);
  return key === 'Home' || key === 'End' || !(isWhole || isAtEnd);
}

function reachByTab(buttons: HTMLElement[], reached: HTMLElement | undefined): void {
  for (const button of buttons) {
    const tabIndex = button === reached ? 0 : -1;
    // A bar is drawn anew while somebody types: what stays as it was costs nothing.
    if (button.tabIndex !== tabIndex) button.tabIndex = tabIndex;
    if (button !== reached) delete button.dataset.tabStop;
    else button.dataset.tabStop ??= '';
  }
}
