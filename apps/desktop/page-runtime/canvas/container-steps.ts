/** What the rails do alike to slides and tabs. Each change is made at once, and answers the step that takes it back. */
import { authoredChildren, authoredParent } from '#shared/page/dom/authored-tree.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { getOrAssignElementId } from '../core/identity/element-ids.ts';
import { buildElementDeleteOp } from '../core/identity/element-operations.ts';
import { buildCssSelector, buildDomPath } from '../core/identity/element-selectors.ts';
import { commitMultiEdit } from '../core/multi-selection/multi-edit.ts';
import { elementInsertOp } from '../core/operations/record-edit.ts';

/** Where the one with this id stands now; -1 when it is gone. Without an id, its place counts. */
export function placeOf(containers: readonly HTMLElement[], index: number, id: string | undefined): number {
  return id ? containers.findIndex((el) => elementIdOf(el) === id) : index;
}

/** Puts one before the one that has this place, or behind the last. */
export function putIn(others: readonly HTMLElement[], index: number, container: HTMLElement): UndoEntry {
  if (others[index]) others[index].before(container);
  else others.at(-1)!.after(container);
  const around = authoredParent(container)!;
  return elementInsertOp(around, authoredChildren(around).indexOf(container), container.outerHTML);
}

export function takeOut(container: HTMLElement): UndoEntry {
  getOrAssignElementId(container);
  const step = buildElementDeleteOp(container);
  container.remove();
  return step;
}

/** This one is recorded here, under the label. Null takes the attribute away. */
export function write(container: HTMLElement, attribute: string, value: string | null, label: string): void {
  const previousValue = container.getAttribute(attribute);
  if (previousValue === value) return;
  if (value === null) container.removeAttribute(attribute);
  else container.setAttribute(attribute, value);
  const step: UndoEntry = {
    type: 'attributeChange',
    timestamp: Date.now(),
    elementId: getOrAssignElementId(container),
    domPath: buildDomPath(container),
    cssSelector: buildCssSelector(container),
    attribute,
    previousValue,
    newValue: value,
  };
  commitMultiEdit([step], label, [container], []);
}
