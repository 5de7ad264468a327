// Whoever wants a page given to a class asks over the window; the sheet for it opens here.
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { GIVE_TO_CLASS_EVENT, type GiveToClassRequest } from '../../core/window-events.ts';

const giveToClass = namedOverlay<GiveToClassRequest>('giveToClass');

/** Until the function that it answers is called. */
export function hearGiveToClass(): () => void {
  const open = (event: Event): void => giveToClass.open((event as CustomEvent<GiveToClassRequest>).detail);
  window.addEventListener(GIVE_TO_CLASS_EVENT, open);
  return () => window.removeEventListener(GIVE_TO_CLASS_EVENT, open);
}
