import { sendContentChanged } from '../frame/content-report.ts';
import { buildCssSelector } from '../identity/element-selectors.ts';
import { changedChildren } from './changed-elements.ts';

/** Tells the shell that children of the container moved. For the body only those that differ travel. */
export function sendReorderContentChanged(container: Element, innerBefore: string): void {
  if (container !== document.body) {
    sendContentChanged(buildCssSelector(container));
    return;
  }
  const changed = changedChildren(container, innerBefore);
  if (changed.length) sendContentChanged('body', { elements: changed });
  else sendContentChanged('body');
}
