// Where the keyboard is while a sheet of the teammate lies over its screen: inside the sheet on top, and afterwards where it
// was before.
import { useEffect, useRef } from 'react';
import { nextFocus } from '../../../core/kit/dialogs/focus.ts';
import { aboveThis, isTopSheet, type SheetBox, useSheetLayer } from './sheet-layer.ts';

interface TabKey {
  key: string;
  shiftKey: boolean;
  preventDefault(): void;
}

export const TAB_STOPS = ['button', 'input', 'select', 'textarea']
  .map((field) => `${field}:not(:disabled)`)
  .concat('[href]', '[tabindex]')
  .map((stop) => `${stop}:not([tabindex="-1"])`)
  .join();

/** For a sheet with a frame of its own. */
export function useSheetFocus(box: SheetBox, onClose: () => void): void {
  useSheetLayer(box);
  const close = useRef(onClose);
  close.current = onClose;
  useEffect(() => {
    const back = sheetOpener();
    const sheet = box.current;
    sheet?.focus({ preventScroll: true });
    const hear = (event: KeyboardEvent): void => {
      const { current: element } = box;
      // An Escape that ends a composition is the keyboard's own.
      if (!element || event.isComposing || !isTopSheet(box) || aboveThis(box)) return;
      if (event.key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        close.current();
      } else if (event.key === 'Tab' && !trapTab(event, element)) {
        event.preventDefault();
        element.focus({ preventScroll: true });
      }
    };
    window.addEventListener('keydown', hear, true);
    return () => {
      window.removeEventListener('keydown', hear, true);
      // Whoever already types in what has opened above goes on there, and not into a field below it.
      const above = document.activeElement?.closest('[aria-modal="true"]');
      if (!above || above === sheet || above.contains(back)) back?.focus?.({ preventScroll: true });
    };
  }, [box]);
}

/** Moves the focus to the next place inside the sheet that Tab reaches. False for any other key, or where there is none. */
export function trapTab(event: TabKey, sheet: Element | null, stops = TAB_STOPS): boolean {
  if (event.key !== 'Tab' || !sheet) return false;
  const places = [...sheet.querySelectorAll<HTMLElement>(stops)].filter(
    (one) => one.getClientRects().length > 0,
  );
  if (places.length === 0) return false;
  const now = places.indexOf(document.activeElement as HTMLElement);
  event.preventDefault();
  places[nextFocus(now, places.length, event.shiftKey)]!.focus();
  return true;
}

/** What gets the focus back when a sheet closes. Some browsers don't focus a button that is clicked. */
export function sheetOpener(): HTMLElement | null {
  if (typeof document === 'undefined') return null;
  const { activeElement: focused, body, documentElement } = document;
  const isRecent = pressed?.element.isConnected && Date.now() - pressed.at < RECENT_MS;
  const press = isRecent ? pressed!.element : null;
  if (press && (!focused || focused.contains(press))) return press;
  const isSomewhere = focused && focused !== body && focused !== documentElement;
  return isSomewhere ? (focused as HTMLElement) : press;
}

const RECENT_MS = 2000;
let pressed: { element: HTMLElement; at: number } | null = null;

/** Notes what is pressed, until the function that it answers is called. */
export function notePresses(): () => void {
  const note = ({ target }: Event): void => {
    const element = target instanceof Element ? target.closest<HTMLElement>('button, a, [tabindex]') : null;
    if (element) pressed = { element, at: Date.now() };
  };
  window.addEventListener('pointerdown', note, true);
  return () => window.removeEventListener('pointerdown', note, true);
}
