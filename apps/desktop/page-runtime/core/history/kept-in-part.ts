/**
 * Somebody was writing in what the person has deleted, a tab or a list: what they wrote in stays on the page, with as much around it
 * as holds it. Undo puts the rest back beside it.
 */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { buildCssSelector, buildDomPath } from '../identity/element-selectors.ts';
import { liveElementsByIds } from '../identity/live-elements.ts';
import { emitInsertion } from '../operations/emit-operation.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';

/** `deleted` is the element as it was. Answers whether anything of it was missing. */
export function putRestAround(deleted: Element): boolean {
  const kept = liveOf(deleted);
  if (!kept || deleted.matches(HOLDS_WORDS)) return false;
  let changed = false;
  let previous: Element | null = null;
  for (const child of authoredChildren(deleted)) {
    const there = liveOf(child);
    if (there) changed = putRestAround(child) || changed;
    else if (elementIdOf(child)) {
      previous = putBehind(previous, kept, child);
      changed = true;
    }
    if (there && authoredParent(there) === kept) previous = there;
  }
  return changed;
}

/** Their words are merged as words. */
const HOLDS_WORDS = 'p, h1, h2, h3, h4, h5, h6, li, td, th, pre, figcaption';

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
