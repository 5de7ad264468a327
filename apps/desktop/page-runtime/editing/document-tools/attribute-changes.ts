/** Settings of a document are attributes of its root and its tabs. */
import type { AttributeChangeEntry } from '#shared/page/edit-operation.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../../core/identity/element-selectors.ts';
import { recordSteps } from '../../core/operations/record-edit.ts';
import { besideTyping } from '../session/text-session.ts';

/** A null value takes the attribute away. */
export type AttributeChange = readonly [el: Element, name: string, value: string | null];

/** Makes the changes as one undo step and posts them. What is so already is no change. */
export function setAttrs(changes: readonly AttributeChange[], label: string): void {
  besideTyping(() => {
    const steps = changes
      .filter(([el, name, value]) => el.getAttribute(name) !== value)
      .map(([el, attribute, newValue]) => {
        const previousValue = el.getAttribute(attribute);
        if (newValue === null) el.removeAttribute(attribute);
        else el.setAttribute(attribute, newValue);
        return attributeStep(el, attribute, previousValue);
      });
    recordSteps(steps, label);
  });
}

/** The step of an attribute that has just changed. */
export function attributeStep(
  el: Element,
  attribute: string,
  previousValue: string | null,
): AttributeChangeEntry {
  return {
    type: 'attributeChange',
    elementId: getOrAssignElementId(el),
    timestamp: Date.now(),
    domPath: buildDomPath(el),
    cssSelector: buildCssSelector(el),
    attribute,
    previousValue,
    newValue: el.getAttribute(attribute),
  };
}
