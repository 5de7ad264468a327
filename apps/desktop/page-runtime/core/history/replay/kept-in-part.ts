/**
 * Somebody was writing in what the person has deleted, a tab, a list or a line: their words stay on the page, with as much around them
 * as holds them. Undo puts the rest back beside them, and whoever deletes it again leaves them, too.
 */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { buildCssSelector, buildDomPath } from '../../identity/element-selectors.ts';
import { liveElementsByIds } from '../../identity/live-elements.ts';
import { stripTransientEditorChrome } from '../../operations/clean-markup.ts';
import { emitInsertion, emitOperation } from '../../operations/emit-operation.ts';
import { innerPieces, joinPieces, opInnerHTML } from '../../operations/inner-markup.ts';
import { opOuterHTML } from '../../operations/outer-markup.ts';
import { putInner } from '../../operations/put-inner.ts';
import { clearDeckPlaceholder } from '../../selection/deck-placeholder.ts';
import { textFrom } from './moved-words.ts';

/** `deleted` is the element as it was. Answers whether anything of it was missing. */
export function putRestAround(deleted: Element): boolean {
  const kept = liveOf(deleted);
  if (!kept) return false;
  // A box of a slide that was left empty asks for a title by now.
  clearDeckPlaceholder(kept);
  let changed = deleted.matches(HOLDS_WORDS)
    ? putWordsBack(kept, deleted)
    : deleted.localName === 'tr' && putCellsBack(kept, deleted);
  let previous: Element | null = null;
  for (const child of authoredChildren(deleted)) {
    const there = liveOf(child);
    if (there) changed = putRestAround(child) || changed;
    else if (elementIdOf(child) && !standsInNewLine(child, kept, deleted)) {
      previous = putBehind(previous, kept, child);
      changed = true;
    }
    if (there && authoredParent(there) === kept) previous = there;
  }
  return changed;
}

/** In a row that has come back with some of its cells, empty ones keep the places of the others. */
function putCellsBack(kept: Element, deleted: Element): boolean {
  const [there, known] = [authoredChildren(kept), authoredChildren(deleted)];
  const isMissing = (cell: Element, at: number) => !liveOf(cell) && !there[at]!.textContent.trim();
  if (there.length !== known.length || !known.some(isMissing)) return false;
  const previousInnerHTML = opInnerHTML(kept);
  for (const [at, cell] of known.entries())
    if (isMissing(cell, at)) there[at]!.replaceWith(document.importNode(cell, true));
  emitOperation({
    type: 'formatChange',
    timestamp: Date.now(),
    elementId: elementIdOf(kept)!,
    domPath: buildDomPath(kept),
    cssSelector: buildCssSelector(kept),
    previousInnerHTML,
    newInnerHTML: opInnerHTML(kept),
  });
  return true;
}

/** Others have joined it to another line, or written on in it as one of their own, before they heard that it was deleted. */
function standsInNewLine(child: Element, kept: Element, deleted: Element): boolean {
  const words = wordsIn(child);
  const known = new Set(authoredChildren(deleted).map(elementIdOf));
  return authoredChildren(kept).some((line) => {
    const there = known.has(elementIdOf(line)) ? null : new Set(wordsIn(line));
    return there !== null && words.filter((word) => there.has(word)).length * 2 > words.length;
  });
}

const HOLDS_WORDS = 'p, h1, h2, h3, h4, h5, h6, li, td, th, pre, figcaption';
/** What has a place of its own beside the words of a point. */
const HOLDS_LINES = 'ul, ol, p, table, div, blockquote';

/**
 * They go in front of the others' words. Between which of them those were written, the shared text knows: the page has them there a
 * moment later.
 */
function putWordsBack(kept: Element, deleted: Element): boolean {
  const words = withoutLines(deleted);
  for (const child of [...words.children]) if (liveOf(child)) child.remove();
  const known = wordsIn(words);
  // Others may have parted it before they heard of this, also between a word and one that was begun right in front of it.
  const around = deleted.parentElement && new Set(authoredChildren(deleted.parentElement).map(elementIdOf));
  const now = textFrom(kept, around ? (id) => !around.has(id) : undefined).match(WORDS) ?? [];
  const own = wordsIn(withoutLines(kept));
  const there = new Set([...own, ...now, ...now.map((word, at) => word + now[at + 1])]);
  // They may have gone on in the last of them.
  const isThere = (word: string, at: number) =>
    there.has(word) || (at === known.length - 1 && own.some((one) => one.startsWith(word)));
  if (known.filter((word, at) => !isThere(word, at)).length * 2 <= known.length) return false;
  const previousOuterHTML = stripTransientEditorChrome(opOuterHTML(kept));
  const pieces = innerPieces(kept);
  putInner(kept, `${words.innerHTML.trimEnd()} ${joinPieces(pieces)}`, pieces);
  emitOperation({
    type: 'textEdit',
    timestamp: Date.now(),
    elementId: elementIdOf(kept)!,
    domPath: buildDomPath(kept),
    cssSelector: buildCssSelector(kept),
    previousOuterHTML,
    newOuterHTML: stripTransientEditorChrome(opOuterHTML(kept)),
  });
  return true;
}

/** A copy. The last word of a point would run into the first of the one below it. */
function withoutLines(el: Element): Element {
  const words = el.cloneNode(true) as Element;
  for (const child of [...words.children]) if (child.matches(HOLDS_LINES)) child.remove();
  return words;
}

/** Takes it away again, but for the lines in which others have written since. Answers whether anything has gone. */
export function takeRestAround(deleted: Element): boolean {
  const there = liveOf(deleted);
  const parent = there && authoredParent(there);
  if (!there || !parent) return false;
  const known = new Set(wordsIn(deleted));
  if (wordsIn(there).some((word) => !known.has(word))) {
    if (there.matches(`${HOLDS_WORDS}, tr, table`)) return false;
    return authoredChildren(deleted).map(takeRestAround).includes(true);
  }
  const childIndex = authoredChildren(parent).indexOf(there);
  const deletedOuterHTML = stripTransientEditorChrome(opOuterHTML(there));
  there.remove();
  emitOperation({
    type: 'elementDelete',
    timestamp: Date.now(),
    elementId: elementIdOf(parent)!,
    parentDomPath: buildDomPath(parent),
    parentCssSelector: buildCssSelector(parent),
    childIndex,
    deletedOuterHTML,
  });
  return true;
}

export function wordsIn({ textContent }: Element): string[] {
  return textContent.match(WORDS) ?? [];
}

const WORDS = /[^\s\u200b]+/g;

function putBehind(previous: Element | null, parent: Element, known: Element): Element {
  const child = document.importNode(known, true);
  // Others may have carried some of it elsewhere.
  for (const el of child.querySelectorAll('*')) if (liveOf(el)) el.remove();
  const childIndex = previous ? authoredChildren(parent).indexOf(previous) + 1 : 0;
  if (previous) previous.after(child);
  else parent.prepend(child);
  emitInsertion(
    {
      type: 'elementInsert',
      timestamp: Date.now(),
      elementId: elementIdOf(parent)!,
      parentDomPath: buildDomPath(parent),
      parentCssSelector: buildCssSelector(parent),
      childIndex,
      insertedOuterHTML: opOuterHTML(child),
    },
    parent,
    child,
  );
  return child;
}

function liveOf(el: Element): Element | undefined {
  const id = elementIdOf(el);
  return id ? liveElementsByIds([id])[0] : undefined;
}
