// While the film's sheet is open, the keyboard stays in it.

export interface FocusHold {
  /** What lands elsewhere is led to this one. */
  closeButton(): HTMLElement | null;
  isClosing(): boolean;
  close(): void;
}

/** Works until the function that it answers is called. */
export function holdFocus(sheet: HTMLElement, { closeButton, isClosing, close }: FocusHold): () => void {
  const first = setTimeout(() => sheet.focus({ preventScroll: true }));
  const onKey = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopImmediatePropagation();
      close();
    } else if (event.key === 'Tab') {
      const inside = [...sheet.querySelectorAll<HTMLElement>('button, a[href], iframe')];
      const next = turnedOver(inside, document.activeElement, sheet, event.shiftKey);
      if (!next) return;
      event.preventDefault();
      next.focus({ preventScroll: true });
    }
  };
  const onFocus = ({ target }: FocusEvent): void => {
    if (!isClosing() && !sheet.contains(target as Node)) closeButton()?.focus({ preventScroll: true });
  };
  document.addEventListener('keydown', onKey, true);
  document.addEventListener('focusin', onFocus);
  return () => {
    clearTimeout(first);
    document.removeEventListener('keydown', onKey, true);
    document.removeEventListener('focusin', onFocus);
  };
}

/** Where Tab leads at an end of the sheet; in between it moves as usual. */
function turnedOver(
  inside: readonly HTMLElement[],
  focused: Element | null,
  sheet: HTMLElement,
  isBack: boolean,
): HTMLElement | undefined {
  if (isBack) return focused === inside[0] || focused === sheet ? inside.at(-1) : undefined;
  return focused === inside.at(-1) ? inside[0] : undefined;
}
