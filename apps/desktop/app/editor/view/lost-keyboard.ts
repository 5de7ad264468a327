// While other frames of the window load, the browser now and then takes the keyboard from the page in which a person writes.
// Nothing has it then, and the next letters would go nowhere: it is given back, unless the person has pressed something of
// the shell.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { editorFrame } from '../frame/frame-target.ts';
import { returnKeyboard } from './keyboard-return.ts';

/** The press that takes the keyboard to the shell is told a little after the keyboard is there. */
const PRESS_TAKES_MS = 100;

/** Works until the function that it answers is called. */
export function keepKeyboardInPage(): () => void {
  const stop = new AbortController();
  const { signal } = stop;
  let isInPage = false;
  let usedAt = Number.NEGATIVE_INFINITY;
  const noteUse = () => {
    usedAt = performance.now();
  };
  for (const type of ['pointerdown', 'keydown']) addEventListener(type, noteUse, { capture: true, signal });
  addEventListener(
    'blur',
    () => {
      const frame = editorFrame();
      isInPage = frame !== null && document.activeElement === frame;
    },
    { signal },
  );
  addEventListener(
    'focus',
    ({ target }) => {
      if (target !== window || !isInPage) return;
      isInPage = false;
      const cameAt = performance.now();
      setTimeout(() => {
        const isNobodys = document.activeElement === document.body && document.hasFocus();
        const isWanted = usedAt > cameAt - PRESS_TAKES_MS || isDialogOpen();
        if (isNobodys && !isWanted && !signal.aborted) returnKeyboard();
      }, PRESS_TAKES_MS);
    },
    { signal },
  );
  return () => stop.abort();
}
