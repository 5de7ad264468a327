// Whether somebody types on a phone: then its keyboard takes half of the window, and nothing else should stand at the foot.
import { isTextEntry } from '../../core/phone/typing.ts';

/** A field that gets the focus later than this after a press wasn't chosen by the person. */
const PRESS_COUNTS_MS = 1500;

/** Tells of each change, at first of none. Works until the function that it answers is called. */
export function watchTyping(tell: (isTyping: boolean) => void): () => void {
  if (!window.matchMedia?.('(pointer: coarse)').matches) return () => {};
  let lastPress = Number.NEGATIVE_INFINITY;
  let isTyping = false;
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const stop = new AbortController();
  const options = { capture: true, signal: stop.signal };

  const become = (next: boolean): void => {
    if (next === isTyping) return;
    isTyping = next;
    tell(next);
  };
  const isInField = () => isTextEntry(document.activeElement);
  const decide = () => become(isInField() && performance.now() - lastPress < PRESS_COUNTS_MS);
  const nextTick = (run: () => void): void => {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    });
    timers.add(timer);
  };
  const onPress = (): void => {
    lastPress = performance.now();
    nextTick(decide);
  };
  document.addEventListener('pointerdown', onPress, options);
  // Before the shell keeps the keys of an input method from the rest: on some phones, these are all letters.
  window.addEventListener('keydown', onPress, options);
  document.addEventListener('focusin', decide, options);
  document.addEventListener('focusout', () => nextTick(() => become(isTyping && isInField())), options);
  return () => {
    stop.abort();
    for (const timer of timers) clearTimeout(timer);
  };
}
