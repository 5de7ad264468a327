/**
 * The words that a request is about. Vyr's answer may come with the page's next version, which keeps only those selected that were
 * there before: once it has landed, the next request is about all that stands in their place.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { liveElementsByIds } from '../../core/identity/live-elements.ts';
import { pointAt } from '../../editing/session/text-offsets.ts';

interface AskedWords {
  /** The elements in which they begin and end, which may be one. */
  ids: [first: string, last: string];
  /** What stands in the first before them, and in the last behind them. */
  before: string;
  behind: string;
  text: string;
}

/** Whoever points at something in the page, or writes there, has gone on. */
export function watchAskedWords(): void {
  for (const type of ['pointerdown', 'beforeinput', 'keydown'])
    addEventListener(type, ({ target }) => isOverlayElement(target) || forgetAskedWords(), true);
}

/** `els` hold the selected words, in the order of the page. */
export function noteAskedWords(els: readonly Element[], selected: Range): void {
  const [first, last] = [els[0], els.at(-1)];
  const [firstId, lastId] = [first && elementIdOf(first), last && elementIdOf(last)];
  asked = null;
  if (!first || !last || !firstId || !lastId) return;
  const [before, behind] = [document.createRange(), document.createRange()];
  before.setStart(first, 0);
  before.setEnd(selected.startContainer, selected.startOffset);
  behind.setEnd(last, last.childNodes.length);
  behind.setStart(selected.endContainer, selected.endOffset);
  asked = { ids: [firstId, lastId], before: `${before}`, behind: `${behind}`, text: `${selected}` };
}

export function forgetAskedWords(): void {
  asked = null;
}

/** Selects what has come in their place. Where they stand as they were, it may still be on its way. */
export function selectLandedWords(): void {
  if (!asked) return;
  const { ids, before, behind, text } = asked;
  const [first, last] = ids.map((id) => liveElementsByIds([id])[0]);
  if (!first || !last) return;
  // Somebody else has changed what stands beside them.
  if (!first.textContent.startsWith(before) || !last.textContent.endsWith(behind)) return;
  const from = pointAt(first, before.length);
  const to = pointAt(last, last.textContent.length - behind.length);
  const range = document.createRange();
  range.setStart(from.node, from.offset);
  range.setEnd(to.node, to.offset);
  if (range.collapsed || `${range}` === text) return;
  asked = null;
  const selection = getSelection();
  selection?.removeAllRanges();
  selection?.addRange(range);
}

let asked: AskedWords | null = null;
