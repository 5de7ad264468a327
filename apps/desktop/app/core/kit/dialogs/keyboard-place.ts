// Who has the keyboard. At the bottom lies the open page, above it whatever is open: dialogs, bars, menus, panels. Whatever
// closes, and however, hands the keyboard to the next one below:
//
//   const place = keyboardPlace();      as something opens
//   goBackTo(place);                    as it closes
//
// A button that was only clicked is no place to be. Nobody else gives the page the keyboard, and the page never takes it.

/** Where the keyboard was before something opened. */
export interface KeyboardPlace {
  element: Element | null;
  /** A field, or what was reached by key. */
  isChosen: boolean;
}

export function keyboardPlace(): KeyboardPlace {
  const element = document.activeElement;
  const isInShell = element !== null && element !== document.body && !(element instanceof HTMLIFrameElement);
  return { element, isChosen: isInShell && element.matches(':focus-visible, :not(button, a)') };
}

/** Whoever has gone somewhere else meanwhile stays there. `closing` is what closes, while it can still be seen. */
export function goBackTo({ element, isChosen }: KeyboardPlace, closing?: Element, toPage = writeOn): void {
  const isFree = () => {
    const { activeElement: now } = document;
    return !now || now === document.body || now === element || closing?.contains(now);
  };
  if (!isFree()) return;
  const isThere = element instanceof HTMLElement && element.isConnected;
  if (isThere && (isChosen || !toPage || element.closest(MODAL))) {
    element.focus({ preventScroll: true });
    return;
  }
  // Straight back to the page from which it was opened: the next letter may be on its way.
  if (element instanceof HTMLIFrameElement) {
    toPage?.();
    return;
  }
  // What opens in its place has the keyboard by then.
  queueMicrotask(() => {
    if (isFree() && !isDialogOpen()) (toPage ?? goOnInList)?.();
  });
}

/** `giveKeyboard` lets the person go on writing in the open page. Works until the function that it answers is called. */
export function setPageBelow(giveKeyboard: () => void): () => void {
  writeOn = giveKeyboard;
  return () => {
    if (writeOn === giveKeyboard) writeOn = null;
  };
}

/** Where no page is open, a list lies at the bottom: it goes on where the item was from which something was opened. */
export function setListBelow(giveKeyboard: () => void): () => void {
  goOnInList = giveKeyboard;
  return () => {
    if (goOnInList === giveKeyboard) goOnInList = null;
  };
}

/** A dialog lies over everything else. */
export function isDialogOpen(): boolean {
  return document.querySelector(MODAL) !== null;
}

/** What is kept for later in a hidden screen isn't open. */
const MODAL = '[aria-modal="true"]:not([hidden] *)';

let writeOn: (() => void) | null = null;
let goOnInList: (() => void) | null = null;
