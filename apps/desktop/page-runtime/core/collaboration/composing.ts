/**
 * An input method writes its word in the text itself until the right one is found. Whatever changes that paragraph meanwhile garbles the
 * word. So a version that does waits until the word is done, and so does all that comes after it, in its order.
 *
 * What comes from the page's file, such as a version that is brought back, waits in the same way for whoever is typing there: with their
 * next letter, their word stays whole, and after a pause it goes with the rest.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { ENTERING_ATTR } from '#shared/page/editor-marks.ts';
import { elementRange } from '#shared/page/patch/element-range.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import { __IS_TOUCH } from '../frame/frame-state.ts';
import { onEveryHostMessage } from '../frame/host-link.ts';
import { endTypingNow, isTypingNow, PAUSE_MS } from '../history/cut-typing.ts';
import { writeAt } from '../input/write-at.ts';
import { textEditing } from '../neighbours/text-editing.ts';

export function installComposing(): void {
  document.addEventListener('compositionstart', () => {
    isComposing = true;
  });
  // After the text's own listeners, which take the word.
  document.addEventListener('compositionend', takeWaiting);
  document.addEventListener('input', () => waiting.length > 0 && (isComposing ? endSoon() : takeWaiting()));
  // Whoever asks for all that was typed, or goes, gets this word, too.
  onEveryHostMessage((channel) => channel === 'typing:flush' && waiting.length > 0 && endComposing());
  addEventListener('beforeunload', takeWaiting, true);
}

/** Runs it now, or when the word is done. `isInTheWay` is asked while one is being composed, or typed beside the file. */
export function besideComposing(
  run: () => void,
  isInTheWay: () => boolean = () => false,
  isFromFile = false,
): void {
  const isWriting = isComposing || (isFromFile && isTypingNow());
  if (!waiting.length && !(isWriting && isInTheWay())) {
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
  const composing = __IS_TOUCH ? RESTS_MS.touch : RESTS_MS.keys;
  ending = setTimeout(endComposing, isComposing ? composing : PAUSE_MS);
}

/** Without the keyboard for a moment, the browser takes the word as it is. */
function endComposing(): void {
  if (!isComposing) {
    endTypingNow();
    takeWaiting();
    return;
  }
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
