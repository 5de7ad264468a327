/** Edit operations that describe an element as it is now against what it was, or its removal. */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import type {
  ElementDeleteEntry,
  ElementReplaceEntry,
  FormatChangeEntry,
} from '#shared/page/edit-operation.ts';
import { noteRemovedPlace } from '../history/removed-place.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { opOuterHTML } from '../operations/outer-markup.ts';
import { assignIdsToDescendants, getOrAssignElementId } from './element-ids.ts';
import { buildCssSelector, buildDomPath } from './element-selectors.ts';

/** Everything in the element gets an id first, so that the new markup holds them. */
export function buildElementReplaceOp(
  el: Element,
  previousOuterHTML: string,
  label?: string,
): ElementReplaceEntry {
  return {
    type: 'elementReplace',
    ...describePlace(el),
    previousOuterHTML: stripTransientEditorChrome(previousOuterHTML),
    newOuterHTML: stripTransientEditorChrome(opOuterHTML(el)),
    ...(label === undefined ? {} : { label }),
  };
}

export function buildFormatChangeOp(el: Element, previousInnerHTML: string, label?: string): FormatChangeEntry {
  return {
    type: 'formatChange',
    ...describePlace(el),
    previousInnerHTML,
    newInnerHTML: el.innerHTML,
    ...(label === undefined ? {} : { label }),
  };
}

/** Built while the element is still on the page; the caller takes it off. */
export function buildElementDeleteOp(el: Element): ElementDeleteEntry {
  const parent = authoredParent(el) ?? document.body;
  const entry: ElementDeleteEntry = {
    type: 'elementDelete',
    timestamp: Date.now(),
    elementId: getOrAssignElementId(parent),
    parentDomPath: buildDomPath(parent),
    parentCssSelector: buildCssSelector(parent),
    childIndex: authoredChildren(parent).indexOf(el),
    deletedOuterHTML: stripTransientEditorChrome(opOuterHTML(el)),
  };
  noteRemovedPlace(entry, parent);
  return entry;
}

function describePlace(el: Element) {
  const elementId = getOrAssignElementId(el);
  assignIdsToDescendants(el);
  return {
    timestamp: Date.now(),
    elementId,
    domPath: buildDomPath(el),
    cssSelector: buildCssSelector(el),
  };
}
