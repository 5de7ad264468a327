/** While the words of a button are written, the space bar writes a space: the browser would press the button with it. */
import { editingElement } from '../session/editing-state.ts';

const PRESSED_BY_SPACE = 'button, summary';

export function installControlWords(): void {
  document.addEventListener(
    'keyup',
    (event) => {
      if (event.key === ' ' && editingElement?.closest(PRESSED_BY_SPACE)) event.preventDefault();
    },
    true,
  );
}

export function spaceInControl(event: KeyboardEvent, host: HTMLElement): boolean {
  if (event.key !== ' ' || event.ctrlKey || event.metaKey || !host.closest(PRESSED_BY_SPACE)) return false;
  return document.execCommand('insertText', false, ' ');
}
