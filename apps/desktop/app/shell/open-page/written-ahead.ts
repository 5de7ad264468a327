// Somebody asks for an empty document and writes at once. Until its page is there, their letters wait for it.
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTextEntry } from '../../core/phone/typing.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { letterOf, offerKeyboard } from '../../editor/view/keyboard-return.ts';

/** If the page isn't there by then, the keys are wanted elsewhere. */
const COMES_WITHIN_MS = 15_000;
/** By then the page has taken the keyboard, together with the letters. */
const TAKES_MS = 400;

let making = 0;
let letters = '';
let waiting: AbortController | null = null;
let isThere = false;

/**
 * From now on, until the page has the keyboard, or the person turns to something else. `page` answers null when it isn't made, also
 * to a second press while it is.
 */
export async function keepLettersFor(page: Promise<string | null>): Promise<void> {
  making++;
  keepLetters();
  const path = await page;
  making--;
  if (!path && making === 0) dropLetters();
}

function keepLetters(): void {
  dropLetters();
  waiting = new AbortController();
  const { signal } = waiting;
  addEventListener('keydown', keep, { capture: true, signal });
  addEventListener('pointerdown', dropLetters, { capture: true, signal });
  const timer = setTimeout(dropLetters, COMES_WITHIN_MS);
  signal.addEventListener('abort', () => clearTimeout(timer));
}

function dropLetters(): void {
  waiting?.abort();
  waiting = null;
  letters = '';
  isThere = false;
}

/** The page is there: the person writes in it, after what they have written already. */
export function offerKeyboardWithLetters(): void {
  if (!letters) {
    dropLetters();
    offerKeyboard();
    return;
  }
  // Given the keyboard first, it could hear the next letter before these.
  isThere = true;
  pressThere(letters);
  const { signal } = waiting!;
  setTimeout(() => {
    if (signal.aborted) return;
    dropLetters();
    if (document.activeElement !== editorFrame()) offerKeyboard();
  }, TAKES_MS);
}

function keep(event: KeyboardEvent): void {
  if (isTextEntry(document.activeElement) || isDialogOpen()) {
    dropLetters();
    return;
  }
  const isWriting = letters !== '';
  const letter = isWriting && event.key === 'Backspace' ? '\b' : letterOf(event);
  // Before the first word, a space or Enter is for the button that has the keyboard.
  if (!letter || !(isWriting || letter.trim())) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  letters += letter;
  if (isThere) pressThere(letter);
}

function pressThere(keys: string): void {
  toEditorFrame('toolbar:action', { command: 'pressKeys', value: keys });
}
