/** Reports that accompany operations: which elements of a container changed, each with its markup. */
import type { ReportedElement } from '#shared/frame/content-report.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { isOverlayElement } from '../frame/runtime-chrome.ts';
import { getElementId, getOrAssignElementId } from '../identity/element-ids.ts';
import { stripTransientEditorChrome } from './clean-markup.ts';
import { opOuterHTML } from './outer-markup.ts';

/** The children that are not what they were in the container's markup of before. Those that are new there don't count. */
export function changedChildren(container: Element, innerBefore: string): Element[] {
  const before = childrenById(innerBefore);
  return [...container.children].filter((child) => {
    const id = isOverlayElement(child) ? null : getElementId(child);
    const known = id ? before.get(id) : undefined;
    return known !== undefined && known !== cleanOuter(child);
  });
}

/** Each element once, in the order given. Elements that left the page, or can take no id, are passed over. */
export function collectUpdatedElements(elements: readonly (Element | null | undefined)[]): ReportedElement[] {
  const updated = new Map<string, ReportedElement>();
  for (const el of elements) {
    if (!el?.isConnected) continue;
    const elementId = idOrNothing(el);
    if (!elementId || updated.has(elementId)) continue;
    updated.set(elementId, { elementId, outerHTML: cleanOuter(el) });
  }
  return [...updated.values()];
}

function childrenById(inner: string): Map<string, string> {
  const template = document.createElement('template');
  template.innerHTML = inner;
  const children = new Map<string, string>();
  for (const child of template.content.children) {
    const id = elementIdOf(child);
    if (id) children.set(id, cleanOuter(child));
  }
  for (const track of template.content.querySelectorAll('track')) track.remove();
  return children;
}

function cleanOuter(el: Element): string {
  return stripTransientEditorChrome(opOuterHTML(el));
}

function idOrNothing(el: Element): string | null {
  try {
    return getOrAssignElementId(el);
  } catch {
    return null;
  }
}
