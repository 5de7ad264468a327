// A page's elements as the author sees them: what the runtime added is not there, and what it wrapped stands where
// the wrapper stands.
import { FIND_MARK_ATTR, FIT_WRAPPER_ATTR, OVERLAY_ATTR } from '../editor-marks.ts';

export function authoredChildren(parent: Element): Element[] {
  const children: Element[] = [];
  for (let child = parent.firstElementChild; child; child = child.nextElementSibling) {
    if (child.hasAttribute(OVERLAY_ATTR) || child.hasAttribute(FIND_MARK_ATTR)) continue;
    if (child.hasAttribute(FIT_WRAPPER_ATTR)) children.push(...authoredChildren(child));
    else children.push(child);
  }
  return children;
}

export function authoredParent(el: Element): Element | null {
  let parent = el.parentElement;
  while (parent?.hasAttribute(FIT_WRAPPER_ATTR)) parent = parent.parentElement;
  return parent;
}
