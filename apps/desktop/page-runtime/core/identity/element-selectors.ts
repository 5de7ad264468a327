/**
 * Where an element stands in the page, in the two forms that others read: a CSS selector for the shell, and the child
 * indexes that undo entries keep.
 */

import type { DomPath } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';

/**
 * A selector that finds the element, such as `body > div:nth-of-type(2) > p`. It begins at the nearest element whose
 * `id` is unique in the page: `section#intro > p`.
 */
export function buildCssSelector(el: Element): string {
  const steps: string[] = [];
  const root = el.ownerDocument.documentElement;
  for (let at: Element | null = el; at && at !== root; at = at.parentElement) {
    const tag = at.localName;
    if (isUniqueId(at)) {
      steps.push(`${tag}#${at.id}`);
      break;
    }
    const { index, alone } = placeAmongSiblings(at);
    steps.push(alone ? tag : `${tag}:nth-of-type(${index})`);
  }
  return steps.reverse().join(' > ');
}

/** Whether the element's `id` alone finds it and can stand in a selector as it is. */
export function isUniqueId(el: Element): boolean {
  const id = el.id;
  return PLAIN_ID.test(id) && el.ownerDocument.querySelectorAll(`#${id}`).length === 1;
}

/** Child indexes from the root element down, the runtime's own elements not counted. */
export function buildDomPath(el: Element): DomPath {
  const path: number[] = [];
  for (let at: Element = el; at.parentElement; at = at.parentElement) {
    let index = 0;
    for (let before = at.previousElementSibling; before; before = before.previousElementSibling) {
      if (!before.hasAttribute(OVERLAY_ATTR)) index++;
    }
    path.push(index);
  }
  return path.reverse();
}

const PLAIN_ID = /^-?[A-Za-z_][\w-]*$/;

/** The 1-based place among the siblings of the same tag, and whether there are no others. */
function placeAmongSiblings(el: Element): { index: number; alone: boolean } {
  let index = 1;
  for (let before = el.previousElementSibling; before; before = before.previousElementSibling) {
    if (before.localName === el.localName) index++;
  }
  if (index > 1) return { index, alone: false };
  let after = el.nextElementSibling;
  while (after && after.localName !== el.localName) after = after.nextElementSibling;
  return { index, alone: !after };
}
