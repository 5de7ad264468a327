/** The boxes over the members of a multi-selection. They are moved with the members and used again, never redrawn. */
import { chromeElement } from '../frame/runtime-chrome.ts';
import { multiSelectedElements } from './multi-selection.ts';

export const MULTI_HIGHLIGHT_BORDER = '1.5px solid #0d9488';

export const multiHighlightOverlays: HTMLElement[] = [];

/** Places one box over each member that is on the page. */
export function positionMultiHighlights(): void {
  const visible = multiSelectedElements.filter((el) => document.body.contains(el));
  for (const spare of multiHighlightOverlays.splice(visible.length)) spare.remove();
  while (multiHighlightOverlays.length < visible.length) multiHighlightOverlays.push(newHighlight());
  visible.forEach((el, i) => {
    const box = el.getBoundingClientRect();
    const highlight = multiHighlightOverlays[i]!;
    if (!highlight.isConnected) document.body.append(highlight);
    highlight.style.left = `${box.left + scrollX - 2}px`;
    highlight.style.top = `${box.top + scrollY - 2}px`;
    highlight.style.width = `${Math.max(2, box.width + 4)}px`;
    highlight.style.height = `${Math.max(2, box.height + 4)}px`;
    highlight.setAttribute('data-veskarune-highlight-target', el.id ? `${el.tagName}#${el.id}` : el.tagName);
  });
}

function newHighlight(): HTMLElement {
  const highlight = chromeElement('div', 'multi-highlight');
  highlight.style.cssText = [
    'all:initial',
    'position:absolute',
    'box-sizing:border-box',
    'pointer-events:none',
    `border:${MULTI_HIGHLIGHT_BORDER}`,
    'border-radius:3px',
    'z-index:2147483638',
    'transition:left .06s linear,top .06s linear,width .06s linear,height .06s linear',
  ].join(';');
  return highlight;
}
