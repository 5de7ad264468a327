/** On a slide, what is inserted stands in a box of its own, which nobody sees once it is empty. */
import { isOverlayElement, isRuntimeWrapper } from '../../core/frame/runtime-chrome.ts';
import { isBlank } from '../session/text-hosts.ts';

/** What has to go when the element is taken away: its box, when nothing else is in it, else the element itself. */
export function withOwnBox(el: HTMLElement): HTMLElement {
  let at = el;
  while (at.parentElement && isAlone(at)) {
    at = at.parentElement;
    if (at.matches('[data-lumivex-slide] [data-lumivex-box]')) return at;
    if (!isRuntimeWrapper(at)) break;
  }
  return el;
}

function isAlone(el: Element): boolean {
  return [...el.parentElement!.childNodes].every(
    (node) => node === el || isOverlayElement(node) || (!(node instanceof Element) && isBlank(node)),
  );
}
