import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { assignIdsToDescendants, getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { elementReorderOp } from '../../core/operations/record-edit.ts';

/**
 * Runs a move of elements from one parent to another, and answers the steps that take it back. They hold all that the two
 * parents held, so that line breaks and words around the elements come back, too.
 */
export function movedBetween(from: Element, to: Element, move: () => void): UndoEntry[] {
  // The old home first: nobody ever meets the same element in two places.
  const parents = from.contains(to) ? [from] : to.contains(from) ? [to] : [from, to];
  for (const parent of parents) assignIdsToDescendants(parent);
  const before = parents.map((parent) => parent.innerHTML);
  move();
  if (parents.every((parent, i) => parent.innerHTML === before[i])) return [];
  return parents.map((parent, i) => elementReorderOp(parent, before[i]!));
}

/** Runs a change of what elements say about themselves, and answers the steps that take it back. */
export function attributeSteps(elements: readonly Element[], change: () => void): UndoEntry[] {
  const before = elements.map(attributesOf);
  change();
  return elements.flatMap((el, i) => {
    const now = attributesOf(el);
    const names = new Set([...before[i]!.keys(), ...now.keys()]);
    return [...names].flatMap((attribute): UndoEntry[] => {
      const [previousValue = null, newValue = null] = [before[i]!.get(attribute), now.get(attribute)];
      if (previousValue === newValue) return [];
      const place = { domPath: buildDomPath(el), cssSelector: buildCssSelector(el) };
      const elementId = getOrAssignElementId(el);
      const step = { timestamp: Date.now(), elementId, ...place, attribute, previousValue, newValue };
      return [{ type: 'attributeChange', ...step }];
    });
  });
}

/** Puts an element before another one, or at the end of its parent, and takes its line break and indentation along. */
export function moveBefore(el: Element, parent: Element, next: Element | null): void {
  const indent = isBlankText(el.previousSibling) ? el.previousSibling : null;
  const last = next ? next.previousSibling : parent.lastChild;
  const behind = isBlankText(last) && last !== indent ? last : next;
  parent.insertBefore(el, behind);
  if (indent) el.before(indent);
}

function attributesOf(el: Element): Map<string, string> {
  return new Map([...el.attributes].map(({ name, value }) => [name, value]));
}

function isBlankText(node: Node | null): node is Text {
  return node instanceof Text && !/\S/.test(node.data);
}
