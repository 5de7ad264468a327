import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type { StyleChangeEntry } from '#shared/page/edit-operation.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { buildCssSelector, buildDomPath } from '../identity/element-selectors.ts';

/** Writes one style and answers the step that takes it back, or nothing when it stood so already. */
export function styleStep(el: HTMLElement, property: string, value: string): StyleChangeEntry[] {
  const step = writeStyleStep(el, property, value);
  return step.newValue === step.previousValue ? [] : [step];
}

/** The same, with a step also for a style that stood so already. */
export function writeStyleStep(el: HTMLElement, property: string, value: string): StyleChangeEntry {
  const previousValue = writtenStyle(el, property);
  writeStyle(el, property, value);
  return {
    type: 'styleChange',
    timestamp: Date.now(),
    elementId: getOrAssignElementId(el),
    domPath: buildDomPath(el),
    cssSelector: buildCssSelector(el),
    property,
    previousValue,
    newValue: writtenStyle(el, property),
  };
}
