// While other frames of the window load, the browser now and then takes the keyboard from the page in which a person writes.
// Nothing has it then, and the next letters would go nowhere: it is given back, unless the person has pressed something of
// the shell, and the letters that came here meanwhile follow it.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { keyboardKeepers, returnKeyboard } from './keyboard-return.ts';
import { hearPresses, pressInPage } from './page-presses.ts';

/** The press that takes the keyboard to the shell is told a little after the keyboard is there. */
const PRESS_TAKES_MS = 100;
/** A press elsewhere moves it away at once. On a busy computer that takes longer. */
const PRESS_MOVES_MS = 2000;
const TAKES_KEYBOARD = 'a, button:enabled, input, [tabindex]';

/** Works until the function that it answers is called. Only a page that is written in takes letters. */
export function keepKeyboardInPage({ isWritten = false } = {}): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  const hasPageKeys = () => editorFrame() !== null && document.activeElement === editorFrame();
  let isInPage = hasPageKeys();
  /** It was in the page, and the person hasn't turned to anything else. */
  let isLost = false;
  let usedAt = Number.NEGATIVE_INFINITY;
  const noteUse = () => {
    usedAt = performance.now();
    isLost = false;
  };
  /** The last one since the keyboard was in the page. */
  let press: Event | null = null;
  const notePress = (event: Event) => {
    noteUse();
    press = event;
  };
  addEventListener('pointerdown', notePress, { capture: true, signal });
  addEventListener('mousedown', notePress, { capture: true, signal });
  const isMeantForPage = (event: Event) => {
    const { activeElement: now, body } = document;
    const frame = editorFrame();
    // For a moment, the keys of a page that has just got the keyboard can still come here.
    const isThere = frame !== null && (now === frame || (isLost && now === body));
    const isMeant = isWritten && event.isTrusted && isThere && !isDialogOpen() && !keyboardKeepers();
    if (!isMeant) noteUse();
    return isMeant;
  };
  hearPresses(
    (press) => {
      if (press === null) return false;
      // After the keys of a paste, the browser tells of that here.
      if (press && document.activeElement !== editorFrame()) returnKeyboard();
      pressInPage([press]);
      return true;
    },
    signal,
    isMeantForPage,
  );
  addEventListener(
    'blur',
    () => {
      isInPage = hasPageKeys();
      isLost = false;
      press = null;
    },
    { signal },
  );
  addEventListener(
    'focus',
    ({ target }) => {
      if (target !== window || !isInPage) return;
      isInPage = false;
      const cameAt = performance.now();
      isLost = !(press && usedAt > cameAt - PRESS_MOVES_MS && leavesKeyboardToNobody(press));
      if (!isLost) return;
      setTimeout(() => {
        const { activeElement: now, body } = document;
        // The frame can still count as the one that has it: then it only gets it when it is given anew.
        const onlySeems = isLost && hasPageKeys();
        const isNobodys = (now === body || onlySeems) && document.hasFocus();
        // Whoever has just closed a dialog by key was busy in the shell, and is back in the page.
        const isWanted = (!onlySeems && usedAt > cameAt - PRESS_TAKES_MS) || isDialogOpen();
        if (!isNobodys || isWanted || signal.aborted) return;
        if (onlySeems) editorFrame()?.blur();
        returnKeyboard();
      }, PRESS_TAKES_MS);
    },
    { signal },
  );
  return () => stop.abort();
}

/**
 * A press on a name or on words in a panel takes the keyboard from the page, and the person means nothing there. What a button
 * has done may have taken that away by now: then the person is still in the page.
 */
function leavesKeyboardToNobody({ type, target, defaultPrevented }: Event): boolean {
  const isKept = type === 'mousedown' && defaultPrevented;
  return !isKept && !(target instanceof Element && target.closest(TAKES_KEYBOARD));
}
