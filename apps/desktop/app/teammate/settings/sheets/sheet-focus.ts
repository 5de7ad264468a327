// Where the keyboard is while a sheet of the teammate lies over its screen.
import { nextFocus } from '../../../core/kit/dialogs/focus.ts';

interface TabKey {
  key: string;
  shiftKey: boolean;
  preventDefault(): void;
}

/** Moves the focus to the next place inside the sheet that Tab reaches. False for any other key, or where there is none. */
export function trapTab(event: TabKey, sheet: Element | null, stops: string): boolean {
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
