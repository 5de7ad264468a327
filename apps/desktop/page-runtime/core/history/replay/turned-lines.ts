/**
 * A step that makes a list of paragraphs takes these away and puts their lines in as points. Back on the page, each line says what it
 * says now, with all that others have written in it since.
 */
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';
import { recountEntry } from '../undo-budget.ts';
import { type ChildEntry, markupIn, putChild, takeChild } from './replay-child.ts';
import { type Side, sides } from './wanted-side.ts';

/** Answers whether the page changed; null when the step is another one, or others have changed more than the words of its lines. */
export function turnLines(operations: readonly UndoEntry[], side: Side): boolean | null {
  const isChild = (entry: UndoEntry): entry is ChildEntry =>
    entry.type === 'elementDelete' || entry.type === 'elementInsert';
  if (!operations.every(isChild)) return null;
  const [putting] = sides(side, 'elementDelete', 'elementInsert');
  const inOrder = side === 'before' ? operations.toReversed() : operations;
  const first = inOrder.findIndex(({ type }) => type === putting);
  const [taken, places] = [inOrder.slice(0, first), inOrder.slice(first)];
  if (first < 1 || places.some(({ type }) => type !== putting)) return null;
  const wanted = places.map((entry) => parsed(markupIn(entry)));
  if (!taken.every((entry) => carryWords(parsed(markupIn(entry)), wanted))) return null;
  places.forEach((entry, at) => {
    const markup = wanted[at]!.outerHTML;
    if (entry.type === 'elementDelete') entry.deletedOuterHTML = markup;
    else entry.insertedOuterHTML = markup;
    recountEntry(entry);
  });
  return [...taken.map(takeChild), ...places.map((entry) => putChild(entry, true))].includes(true);
}

/** Gives the lines in `wanted` the words that they have on the page. */
function carryWords(written: Element | null, wanted: readonly (Element | null)[]): boolean {
  const id = written && elementIdOf(written);
  const live = id ? liveElementsByIds([id])[0] : undefined;
  const now = live && parsed(opOuterHTML(live));
  if (!written || !now) return false;
  let count = 0;
  for (const line of withIds(written)) {
    const isSame = (el: Element) => elementIdOf(el) === elementIdOf(line);
    const place = wanted.flatMap((el) => (el ? withIds(el) : [])).find(isSame);
    // A bold word goes along with its line.
    if (!place || !written.contains(line)) continue;
    const there = withIds(now).find(isSame);
    // An element that is the same on both sides has only moved.
    if (!there || place.localName === line.localName || place.innerHTML !== line.innerHTML) return false;
    place.innerHTML = there.innerHTML;
    line.textContent = there.textContent = '';
    count++;
  }
  return count > 0 && written.isEqualNode(now);
}

const parsed = (html: string): Element | null => oneElement(document, stripTransientEditorChrome(html));

function withIds(root: Element): Element[] {
  const within = [...root.querySelectorAll(`[${ELEMENT_ID_ATTR}]`)];
  return root.hasAttribute(ELEMENT_ID_ATTR) ? [root, ...within] : within;
}
