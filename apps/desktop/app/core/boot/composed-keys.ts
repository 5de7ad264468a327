// While an input method composes a word, its keys are for the word alone: Enter takes the characters and sends nothing, Escape gives
// them up and closes nothing, the arrows choose among them. Safari tells the key that ends the word only afterwards, as if nothing were
// composed any more; it still belongs to it.
import { keyOf } from '#shared/frame/key-of.ts';

export function installComposedKeys(): void {
  const note = (event: KeyboardEvent) => {
    if (keyOf(event) !== null) return;
    if (!event.isComposing) Object.defineProperty(event, 'isComposing', { value: true });
    // Commands are nobody's letters.
    if (!event.ctrlKey && !event.metaKey) event.stopPropagation();
  };
  window.addEventListener('keydown', note, { capture: true });
}
