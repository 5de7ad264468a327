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
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { withSplices } from '#shared/text/with-splices.ts';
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
import { withoutTypedWord } from './whole-rows.ts';
import { withWordsWhole } from './whole-words.ts';

/** Words that others have moved to other paragraphs since are changed there. */
export function showOuter(
  entry: TextEditEntry | ElementReplaceEntry,
  side: Side,
  othersWrote: boolean,
): boolean {
  const el = elementOf(entry);
  if (!othersWrote) return el !== null && showOuterIn(el, entry, side, false) !== null;
  const known = shownLast.get(entry);
  if (known) return known.map((part) => showOuter(part, side, true)).includes(true);
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML).map((html) =>
    oneElement(document, stripTransientEditorChrome(html)),
  );
  if (!wanted || !written) return false;
  const joined = !el && entry.elementId ? joinedInto(entry.elementId) : null;
  const moved = el ? splitFrom(el, written, wanted) : joined ? [joined] : [];
  const left = el && leftBefore(el, written, wanted);
  const changes = [el && showOuterIn(el, entry, side, true)].filter((change) => change !== null);
  const note = (change: TextEditEntry | null) => change && changes.push(change);
  if (left) note(putWordsIn(left.el, entry, (now) => now.slice(0, -left.words.length)));
  // What comes in the place of words that others have parted comes once.
  else
    for (const place of moved)
      note(showWordsIn(place, entry, written, changes.length ? cut(written, wanted) : wanted));
  if (!changes.length) return false;
  shownLast.set(
    entry,
    changes.map((change) => {
      const [previousOuterHTML, newOuterHTML] = sides(side, change.newOuterHTML, change.previousOuterHTML);
      return { ...change, previousOuterHTML, newOuterHTML };
    }),
  );
  return true;
}

/** What is written, without the words that aren't wanted. */
function cut(written: Element, wanted: Element): Element {
  const edit = computeMinimalEdit(written.innerHTML, wanted.innerHTML);
  const left = written.cloneNode() as Element;
  if (edit) left.innerHTML = withSplices(written.innerHTML, [{ ...edit, insert: '' }]);
  return left;
}

/**
 * What the step was when it was taken back or done again last, beside the words of others. Whoever goes the other way has that again: not
 * what others had taken away of it by then, and each word in the paragraph where it stood.
 */
const shownLast = new WeakMap<TextEditEntry | ElementReplaceEntry, readonly TextEditEntry[]>();

function showOuterIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  side: Side,
  othersWrote: boolean,
): TextEditEntry | null {
  const [wanted, written] = sides(side, entry.previousOuterHTML, entry.newOuterHTML);
  const now = stripTransientEditorChrome(opOuterHTML(el));
  const merged = differenceIn(now, written, wanted, othersWrote);
  const difference =
    merged !== null && othersWrote
      ? side === 'after'
        ? withWordsWhole(merged, now, wanted, written)
        : withoutTypedWord(merged, written, wanted)
      : merged;
  if (difference === null || difference === now) return null;
  const html = othersWrote ? withLinesOpen(difference, now) : difference;
  const shown = replaceElementKeepingStage(el, html);
  if (!shown) return null;
  // The side before an edit may be older than the id by which the shell and later steps know the element.
  if (entry.elementId && !elementIdOf(shown)) shown.setAttribute(ELEMENT_ID_ATTR, entry.elementId);
  if (othersWrote && el instanceof HTMLTableElement && shown instanceof HTMLTableElement)
    layers.settleTable(el, shown, wanted);
  const newOuterHTML = stripTransientEditorChrome(opOuterHTML(shown));
  emitOperation({ ...entry, timestamp: Date.now(), newOuterHTML }, now);
  if (el instanceof HTMLTableElement && shown instanceof HTMLTableElement)
    layers.noteTableReplaced(entry, side, el, shown);
  return change(entry, elementIdOf(shown), now, newOuterHTML);
}

function change(
  { domPath, cssSelector }: TextEditEntry | ElementReplaceEntry,
  elementId: string | null,
  previousOuterHTML: string,
  newOuterHTML: string,
): TextEditEntry {
  const place = { domPath, cssSelector, ...(elementId ? { elementId } : {}) };
  return { type: 'textEdit', timestamp: Date.now(), ...place, previousOuterHTML, newOuterHTML };
}

/** The step was made in another paragraph, from which others have moved the words to this one. */
function showWordsIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  written: Element,
  wanted: Element,
): TextEditEntry | null {
  return putWordsIn(el, entry, (now) => differenceIn(now, written.innerHTML, wanted.innerHTML, true));
}

function putWordsIn(
  el: Element,
  entry: TextEditEntry | ElementReplaceEntry,
  wordsOf: (now: string) => string | null,
): TextEditEntry | null {
  const elementId = elementIdOf(el);
  const pieces = innerPieces(el);
  const now = joinPieces(pieces);
  const html = wordsOf(now);
  if (!elementId || html === null || html === now) return null;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(el));
  putInner(el, html, pieces);
  const operation = change(entry, elementId, previousOuterHTML, stripTransientEditorChrome(opOuterHTML(el)));
  emitOperation(operation);
  return operation;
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
  const html = differenceIn(now, written, wanted, othersWrote);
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
