// Safari tells the key that takes the characters of an input method only after they are written, as if nothing were composed any
// more. For every field that sends with Enter it still belongs to the word.
import { keyOf } from '#shared/frame/key-of.ts';

export function installComposedKeys(signal: AbortSignal): void {
  const note = (event: KeyboardEvent) => {
    if (keyOf(event) === null && !event.isComposing)
      Object.defineProperty(event, 'isComposing', { value: true });
  };
  window.addEventListener('keydown', note, { capture: true, signal });
}
