// A panel that was opened by key takes the keyboard, and keeps it when what was chosen in it gives way to something else.
import { type RefObject, useEffect, useRef } from 'react';

let isKey = false;

/** The last thing that the person did in the shell was to press a key. */
export function isWorkedByKey(): boolean {
  return isKey;
}

/** Follows how the person works the shell, until the function that it answers is called. */
export function followInput(): () => void {
  const note = ({ type }: Event) => {
    isKey = type === 'keydown';
  };
  addEventListener('keydown', note, true);
  addEventListener('pointerdown', note, true);
  return () => {
    removeEventListener('keydown', note, true);
    removeEventListener('pointerdown', note, true);
  };
}

/** The panel itself takes it while there is nothing to press. `state` names what it shows. `isAsked`: the person has opened it and doesn't go on writing. */
export function useKeyboardInside(panel: RefObject<HTMLElement | null>, state: string, isAsked: boolean): void {
  const isInside = useRef(isAsked && isKey);
  useEffect(() => {
    const note = ({ target }: FocusEvent) => {
      isInside.current = panel.current?.contains(target as Node) ?? false;
    };
    // The keyboard goes into the page without an event here, but not without leaving the panel.
    const onBlur = () => {
      isInside.current = false;
    };
    addEventListener('focusin', note);
    addEventListener('blur', onBlur);
    return () => {
      removeEventListener('focusin', note);
      removeEventListener('blur', onBlur);
    };
  }, [panel]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the controls change with the state.
  useEffect(() => {
    const el = panel.current;
    const active = document.activeElement;
    if (!el || !isInside.current || (active !== el && el.contains(active))) return;
    const control = (selector: string) => el.querySelector<HTMLElement>(selector);
    (
      control('button[data-autofocus]') ??
      control('button[data-look="primary"]') ??
      control('button:not(:disabled)') ??
      el
    ).focus();
  }, [panel, state]);
}
