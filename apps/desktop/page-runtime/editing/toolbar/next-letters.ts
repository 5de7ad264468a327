/** A size or typeface that is chosen at a bare caret, for what is typed next. */
import { browserState } from '../blocks/inline-format.ts';
import { type SpanFormat, styleRange } from '../blocks/range-styling.ts';
import { editingElement } from '../session/editing-state.ts';
import {
  deletePastHolder,
  formatHolderAtCaret,
  isFormatLeft,
  makeFormatHolder,
} from '../session/format-holder.ts';
import { typedByRuntime } from '../session/text-session.ts';

/** Whoever writes elsewhere after all leaves nothing of it behind. */
export function installNextLetters(): void {
  document.addEventListener('selectionchange', () => {
    if (editingElement && isFormatLeft()) typedByRuntime(editingElement, 'deleteContentBackward');
  });
  const deletePast = () => {
    if (editingElement && deletePastHolder()) typedByRuntime(editingElement, 'deleteContentBackward');
  };
  document.addEventListener(
    'beforeinput',
    ({ inputType }) => inputType.startsWith('delete') && deletePast(),
    true,
  );
  // Whoever joins lines looks whether anything stands before the caret.
  document.addEventListener(
    'keydown',
    ({ key }) => (key === 'Backspace' || key === 'Delete') && deletePast(),
    true,
  );
}

export function styleNextLetters(selection: Selection, format: SpanFormat, value: string): void {
  const chosen = CHOSEN.filter((command) => browserState(document, command));
  let holder = formatHolderAtCaret();
  if (!holder) {
    holder = makeFormatHolder();
    selection.getRangeAt(0).insertNode(holder);
  }
  const range = document.createRange();
  range.selectNode(holder);
  styleRange(range, format, value);
  selection.collapse(holder, 1);
  // The browser forgets those with a caret that moves.
  for (const command of CHOSEN)
    if (browserState(document, command) !== chosen.includes(command)) document.execCommand(command);
}

const CHOSEN = ['bold', 'italic', 'underline', 'strikeThrough'];
