// Typing with the phone's own keyboard: a mark on the page while somebody types, and their field always in sight.
import { revealBoxOf, revealFocusedField } from './reveal.ts';
import { isTextEntry, isTextEntryElsewhere } from './typing.ts';

/** On the root element while the keyboard is up: "app" for a field of the shell, "page" for one in a document. */
export const TYPING_ATTR = 'data-lx-typing';
/** A window loses less than this when a toolbar of the browser comes and goes. */
const KEYBOARD_PX = 150;
const REVEAL_AGAIN_MS = 300;

export function keyboardUp(height: number, tallest: number): boolean {
  return tallest - height > KEYBOARD_PX;
}

/** For the page's life: marks the root element while somebody types, and keeps their field in sight. */
export function installAppTyping(view: Window = window): void {
  const page = view.document;
  const root = page.documentElement;
  let width = view.innerWidth;
  let tallest = view.innerHeight;
  let again: ReturnType<typeof setTimeout> | undefined;
  const reveal = () => void revealFocusedField(page, view);
  const growing = watchGrowth(() => root.hasAttribute(TYPING_ATTR) && reveal());

  const decide = () => {
    // A phone that was turned has another height.
    if (view.innerWidth !== width) [width, tallest] = [view.innerWidth, 0];
    tallest = Math.max(tallest, view.innerHeight);
    growing(isTextEntry(page.activeElement) ? page.activeElement : null);
    if (!keyboardUp(view.innerHeight, tallest)) {
      root.removeAttribute(TYPING_ATTR);
      return;
    }
    // A button that is pressed while typing leaves the keyboard where it is.
    if (!isTypedIn(page)) return;
    root.setAttribute(TYPING_ATTR, page.activeElement instanceof HTMLIFrameElement ? 'page' : 'app');
    reveal();
    clearTimeout(again);
    again = setTimeout(reveal, REVEAL_AGAIN_MS);
  };
  view.addEventListener('resize', decide);
  page.addEventListener('focusin', decide);
  // The next element has the focus only after this one has lost it.
  page.addEventListener('focusout', () => setTimeout(decide));
}

/** A document on an origin of its own says nothing of its focus: with the keyboard up, somebody types in it. */
function isTypedIn(page: Document): boolean {
  const focused = page.activeElement;
  if (!(focused instanceof HTMLIFrameElement)) return isTextEntry(focused);
  const inside = focused.contentDocument;
  return inside === null || isTextEntryElsewhere(inside.activeElement);
}

/** Tells when the surroundings of the focused field change their size: a text area grows with its text. */
function watchGrowth(grown: () => void): (field: Element | null) => void {
  if (typeof ResizeObserver === 'undefined') return () => {};
  const observer = new ResizeObserver(grown);
  let watched: Element | null = null;
  return (field) => {
    const around =
      field && (field.closest('form') ?? revealBoxOf(field) ?? field.parentElement?.parentElement ?? null);
    if (around === watched) return;
    observer.disconnect();
    watched = around;
    if (around) observer.observe(around);
  };
}
