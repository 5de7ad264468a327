// Shows one side of an undo entry that has changed an element: its words, what is in it, its style or an attribute.
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { oneElement } from '#shared/page/dom/one-element.ts';
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type {
  AttributeChangeEntry,
  ElementReorderEntry,
  ElementReplaceEntry,
  FormatChangeEntry,
  StyleChangeEntry,
  TextEditEntry,
} from '#shared/page/edit-operation.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { movesBetween, withMovesOfBoth } from '#shared/page/moved-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { emitOperation } from '../../operations/emit-operation.ts';
import { innerPieces, joinPieces } from '../../operations/inner-markup.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';
import { putInner } from '../../operations/put-inner.ts';
import { layers } from '../layers.ts';
import { keepingStage, replaceElementKeepingStage } from '../page-snapshot.ts';
import { joinedInto, leftBefore, splitFrom } from './moved-words.ts';
import { withLinesOpen } from './open-lines.ts';
import { differenceIn, elementOf, type Side, sides } from './wanted-side.ts';
import { withWordsWhole } from './whole-words.ts';

/** Words that others have moved to other paragraphs since are changed there. */
export function showOuter(
  entry: TextEditEntry | ElementReplaceEntry,
  side: Side,
  othersWrote: boolean,
): boolean {
  const el = elementOf(entry);
  if (!othersWrote) return el !== null && showOuterIn(el, entry, side, false);
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML).map((html) =>
    oneElement(document, stripTransientEditorChrome(html)),
  );
  if (!wanted || !written) return false;
  const joined = !el && entry.elementId ? joinedInto(entry.elementId) : null;
  const moved = el ? splitFrom(el, written, wanted) : joined ? [joined] : [];
  const left = el && leftBefore(el, written, wanted);
  const changed = el !== null && showOuterIn(el, entry, side, true);
  if (left) return putWordsIn(left.el, entry, (now) => now.slice(0, -left.words.length)) || changed;
  return moved.map((place) => showWordsIn(place, entry, written, wanted)).includes(true) || changed;
}

function showOuterIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  side: Side,
  othersWrote: boolean,
): boolean {
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML);
  const now = stripTransientEditorChrome(opOuterHTML(el));
  const merged = differenceIn(now, written, wanted, othersWrote);
  const isRedo = othersWrote && side === 'after' && merged !== null;
  const difference = isRedo ? withWordsWhole(merged, now, wanted) : merged;
  if (difference === null || difference === now) return false;
  const html = othersWrote ? withLinesOpen(difference, now) : difference;
  const shown = replaceElementKeepingStage(el, html);
  if (!shown) return false;
  // The side before an edit may be older than the id by which the shell and later steps know the element.
  if (entry.elementId && !elementIdOf(shown)) shown.setAttribute(ELEMENT_ID_ATTR, entry.elementId);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(shown));
  emitOperation({ ...entry, timestamp: Date.now(), newOuterHTML }, now);
  if (el instanceof HTMLTableElement && shown instanceof HTMLTableElement)
    layers.noteTableReplaced(entry, side, el, shown);
  return true;
}

/** The step was made in another paragraph, from which others have moved the words to this one. */
function showWordsIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  written: Element,
  wanted: Element,
): boolean {
  return putWordsIn(el, entry, (now) => differenceIn(now, written.innerHTML, wanted.innerHTML, true));
}

function putWordsIn(
  el: Element,
  { domPath, cssSelector }: TextEditEntry | ElementReplaceEntry,
  change: (now: string) => string | null,
): boolean {
  const elementId = elementIdOf(el);
  const pieces = innerPieces(el);
  const now = joinPieces(pieces);
  const html = change(now);
  if (!elementId || html === null || html === now) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(el));
  putInner(el, html, pieces);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(el));
  const place = { elementId, domPath, cssSelector };
  emitOperation({ type: 'textEdit', timestamp: Date.now(), ...place, previousOuterHTML, newOuterHTML });
  return true;
}

export function showInner(
  entry: FormatChangeEntry | ElementReorderEntry,
  side: Side,
  othersWrote: boolean,
): boolean {
  const el = elementOf(entry);
  if (!el) return false;
  const [wanted, written] = sides(side, entry.previousInnerHTML, entry.newInnerHTML).map(
    stripTransientEditorChrome,
  ) as [string, string];
  const pieces = innerPieces(el);
  const now = joinPieces(pieces);
  // What others have written in a moved element goes back with it.
  const isMove = othersWrote && entry.type === 'elementReorder' && movesBetween(written, wanted).length > 0;
  // Others may have moved it there already.
  const html = isMove
    ? withMovesOfBoth(written, wanted, now)[2]
    : differenceIn(now, written, wanted, othersWrote);
  if (html === null || html === now) return false;
  keepingStage(() => putInner(el, html, pieces));
  emitOperation({ ...entry, timestamp: Date.now(), newInnerHTML: html }, now);
  return true;
}

export function showStyle(entry: StyleChangeEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!(el instanceof HTMLElement || el instanceof SVGElement)) return false;
  const [wanted, written] = sides(side, entry.previousValue, entry.newValue);
  const now = writtenStyle(el, entry.property);
  if (now === wanted || (othersWrote && now !== written)) return false;
  writeStyle(el, entry.property, wanted);
  const { elementId, domPath, cssSelector } = entry;
  const place = { elementId, domPath, cssSelector, timestamp: Date.now() };
  if (el.hasAttribute('style')) emitOperation({ ...entry, ...place, newValue: wanted });
  // An element that had no styles of its own has no empty ones afterwards, in the shell's copy neither.
  else
    emitOperation({ type: 'attributeChange', ...place, attribute: 'style', previousValue: '', newValue: null });
  return true;
}

export function showAttribute(entry: AttributeChangeEntry, side: Side, othersWrote: boolean): boolean {
  const el = elementOf(entry);
  if (!el) return false;
  const [wanted, written] = sides(side, entry.previousValue, entry.newValue);
  const now = el.getAttribute(entry.attribute);
  if (now === wanted || (othersWrote && now !== written)) return false;
  if (wanted === null) el.removeAttribute(entry.attribute);
  else el.setAttribute(entry.attribute, wanted);
  emitOperation({ ...entry, timestamp: Date.now(), newValue: wanted });
  return true;
}
