/**
 * The one way in which text of the page gets the keyboard. The frame never takes it from the shell, where a dialog or a field may
 * have it: text that is opened meanwhile gets it as soon as the shell gives it to the page.
 */

/** Gives the text the keyboard, and sets the selection when there is one to set. */
export function writeAt(text: HTMLElement | null | undefined, place?: Range | null): void {
  if (text && takeKeyboardHere()) text.focus({ preventScroll: true });
  else if (text) awaiting = text;
  if (!place) return;
  const { startContainer, startOffset, endContainer, endOffset } = place;
  getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}

/** Whether the frame has the keyboard now. A press that the browser does nothing with brings it here, too. */
export function takeKeyboardHere(): boolean {
  const isHere = document.hasFocus();
  if (!isHere && !isPressed && !isArriving) return false;
  awaiting = null;
  if (!isHere) window.focus();
  return true;
}

/** What was opened while the shell had the keyboard; asked once, when it comes back. */
export function textAwaitingKeyboard(): HTMLElement | null {
  const text = awaiting;
  awaiting = null;
  return text?.isConnected ? text : null;
}

/** A press is going on, or has just ended: it says itself where the person goes on. */
export let isPressed = false;

/** The keyboard is coming to the frame at this moment. */
let isArriving = false;
let awaiting: HTMLElement | null = null;

const PRESSES = ['pointerdown', 'mousedown', 'pointerup', 'click', 'dblclick', 'touchend', 'drop'];
/** What follows a press at once still belongs to it. */
const PRESS_LASTS_MS = 50;

/** Before all others that listen for the keyboard. */
export function installWriteAt(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const notePress = () => {
    clearTimeout(timer);
    isPressed = true;
    timer = setTimeout(endPress, PRESS_LASTS_MS);
  };
  const endPress = () => {
    isPressed = false;
  };
  for (const type of PRESSES) addEventListener(type, notePress, true);
  addEventListener('pointerdown', () => void textAwaitingKeyboard(), true);
  addEventListener(
    'focus',
    ({ target }) => {
      if (target !== window) return;
      isArriving = true;
      setTimeout(() => {
        isArriving = false;
      });
    },
    true,
  );
  addEventListener(
    'blur',
    ({ target }) => {
      if (target !== window) return;
      isArriving = false;
      isPressed = false;
    },
    true,
  );
}
