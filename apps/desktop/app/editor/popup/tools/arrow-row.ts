// A row of buttons that Tab reaches as one thing: inside it, arrow keys move from button to button and around the ends.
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
      if (place === -1 || next === undefined) return;
      event.preventDefault();
      event.stopPropagation();
      const button = buttons.at(next % buttons.length);
      reachByTab(buttons, button);
      button?.focus();
    },
  };
}

function buttonsOf(row: HTMLElement | null): HTMLElement[] {
  return [...(row?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];
}

function reachByTab(buttons: HTMLElement[], reached: HTMLElement | undefined): void {
  for (const button of buttons) {
    button.tabIndex = button === reached ? 0 : -1;
    if (button === reached) button.dataset.tabStop = '';
    else delete button.dataset.tabStop;
  }
}
