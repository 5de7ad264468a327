// Whoever has just typed in a field may go on typing after the field has lost the keyboard, and whoever presses letters that
// do nothing believes to be in one: the letters after these answer nothing.
import { isTextEntry } from '../../../core/phone/typing.ts';

const PAUSE_MS = 2000;

let typedAt = Number.NEGATIVE_INFINITY;
/** When a letter was pressed outside of all fields, and did nothing. */
let strayAt = Number.NEGATIVE_INFINITY;

/** Until the function that it answers is called. */
export function noteTyping(): () => void {
  const note = (): void => {
    typedAt = performance.now();
  };
  const noteStray = (event: KeyboardEvent): void => {
    const isField = isTextEntry(event.target as Element) || (event.target as Element).matches?.('select');
    if (!event.defaultPrevented && !event.repeat && !isField && isLetter(event)) strayAt = performance.now();
  };
  document.addEventListener('input', note, true);
  // After all that letters can do on the page.
  window.addEventListener('keydown', noteStray);
  return () => {
    document.removeEventListener('input', note, true);
    window.removeEventListener('keydown', noteStray);
    strayAt = Number.NEGATIVE_INFINITY;
  };
}

export function hasTypedLately(): boolean {
  return performance.now() - Math.max(typedAt, strayAt) < PAUSE_MS;
}

/** A letter of a word that was begun outside of all fields. */
export function isStray(event: KeyboardEvent): boolean {
  return isLetter(event) && performance.now() - strayAt < PAUSE_MS;
}

function isLetter({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return /^[\p{L}\p{N}]$/u.test(key) && !ctrlKey && !metaKey && !altKey;
}
