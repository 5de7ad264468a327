/**
 * An input method writes its word in the text itself until the right one is found. Whatever changes that paragraph meanwhile garbles the
 * word. So a version that does waits until the word is done, and so does all that comes after it, in its order.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { elementRange } from '#shared/page/patch/element-range.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { __IS_TOUCH } from '../frame/frame-state.ts';
import { onEveryHostMessage } from '../frame/host-link.ts';
import { writeAt } from '../input/write-at.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export function installComposing(): void {
  document.addEventListener('compositionstart', () => {
    isComposing = true;
  });
  // After the text's own listeners, which take the word.
  document.addEventListener('compositionend', takeWaiting);
  document.addEventListener('input', () => waiting.length > 0 && endSoon());
  // Whoever asks for all that was typed, or goes, gets this word, too.
  onEveryHostMessage((channel) => channel === 'typing:flush' && waiting.length > 0 && endComposing());
  addEventListener('beforeunload', takeWaiting, true);
}

/** Runs it now, or when the word is done. `isInTheWay` is asked while one is being composed. */
export function besideComposing(run: () => void, isInTheWay: () => boolean = () => false): void {
  if (!waiting.length && !(isComposing && isInTheWay())) {
    run();
    return;
  }
  waiting.push(run);
  if (waiting.length === 1) endSoon();
}

/** Whether the version changes the paragraph with the caret. `toBefore` makes the version before of it. */
export function changesComposed(html: string, toBefore: TextSplice | undefined): boolean {
  const editing = textEditing.editingElement();
  // What is entered in a sheet's cell is nobody else's.
  if (!editing || editing.hasAttribute(ENTERING_ATTR)) return false;
  const id = elementIdOf(textEditing.presenceElementFor(editing));
  const range = id && toBefore ? elementRange(html, id) : null;
  if (!range) return true;
  const { index, deleteCount } = toBefore!;
  return index <= range.end && index + deleteCount >= range.start;
}

/** Phones leave the last word open until somebody touches them; elsewhere, people look through a list. */
const RESTS_MS = { touch: 2000, keys: 20_000 };

let isComposing = false;
let isEnding = false;
const waiting: (() => void)[] = [];
let ending: ReturnType<typeof setTimeout> | undefined;

function endSoon(): void {
  clearTimeout(ending);
  ending = setTimeout(endComposing, __IS_TOUCH ? RESTS_MS.touch : RESTS_MS.keys);
}

/** Without the keyboard for a moment, the browser takes the word as it is. */
function endComposing(): void {
  const text = textEditing.editingElement();
  const selection = getSelection();
  const place = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  isEnding = true;
  text?.blur();
  writeAt(text, place);
  isEnding = false;
  takeWaiting();
}

function takeWaiting(): void {
  if (isEnding) return;
  isComposing = false;
  clearTimeout(ending);
  for (const run of waiting.splice(0)) run();
}
