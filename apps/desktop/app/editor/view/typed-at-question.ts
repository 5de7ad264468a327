// Before a question that comes up by itself and can't wait.
import { thisOpening } from '../frame/page-opening.ts';
import { addPress, letterOf, type Press, textOf } from './page-presses.ts';

/**
 * The question comes up while the person writes in the page, and has the keyboard before they see it. What they type until they turn
 * to one of its buttons is written in the page, where they were, as soon as the function is called that this answers. It is told
 * whether the page still has the text in which they were writing: in another one, they meant to delete nothing.
 */
export function keepTyping(): (isSameText: boolean) => void {
  const page = thisOpening();
  const stop = new AbortController();
  const letters: Press[] = [];
  const take = (event: KeyboardEvent) => {
    if (document.activeElement?.matches('[role="dialog"]'))
      addPress(letters, event.key === 'Backspace' ? '\b' : letterOf(event));
  };
  addEventListener('keydown', take, { capture: true, signal: stop.signal });
  return (isSameText) => {
    stop.abort();
    // The last Enter, and a key alone that writes nothing, were meant for the question.
    const typed = textOf(letters).replace(/\n+$/, '');
    const value = isSameText ? typed : typed.replace(/^[\b]+/, '');
    if (/[^\s\b]/.test(value)) page.send('toolbar:action', { command: 'pressKeys', value });
  };
}
