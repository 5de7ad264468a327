/** The link of a QR code: whoever scans it comes to the same page as whoever presses it. */
import { QR_BLOCK_MARKER, qrSvgString } from '#shared/exports/qr-svg.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';

/** That of the code that is selected. No caret stands in it. */
export function selectedCodeLink(): HTMLAnchorElement | null {
  return selectedElement?.matches(`[${QR_BLOCK_MARKER}]`) ? selectedElement.querySelector('a[href]') : null;
}

/** Draws the code around the link anew, if it is one's. It keeps its size. */
export function drawCodeAnew(link: Element, address: string): void {
  const code = link.closest(`[${QR_BLOCK_MARKER}]`) && link.querySelector('svg');
  if (!code) return;
  const template = document.createElement('template');
  template.innerHTML = qrSvgString(address, 0);
  const drawn = template.content.firstElementChild!;
  for (const name of ['viewBox', 'aria-label']) code.setAttribute(name, drawn.getAttribute(name)!);
  code.replaceChildren(...drawn.children);
}
