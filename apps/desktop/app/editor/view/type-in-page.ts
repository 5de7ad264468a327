// Somebody types beside the page and means the text that is open in it.
import { toEditorFrame } from '../frame/frame-target.ts';
import { collectTyping, returnKeyboard } from './keyboard-return.ts';

/** They write there from this letter on; without one, from the next. What was sent to the page before happens first. */
export function typeInPage(letter = ''): void {
  const { activeElement: place } = document;
  collectTyping(letter, (value) => {
    if (value) toEditorFrame('toolbar:action', { command: 'pressKeys', value });
    // Who has pressed something else meanwhile goes on there.
    if (document.activeElement === place) returnKeyboard();
  });
}
