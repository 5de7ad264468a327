// The QR code that stands in a page as a block: whoever scans it comes to the same page as whoever presses it.
import { QR_BLOCK_MARKER, qrSvgString } from '../qr-svg.ts';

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

/** The links of the codes in a page that lead to an address. */
export function codeLinksTo(doc: Document, address: string): Element[] {
  const links = [...doc.querySelectorAll(`[${QR_BLOCK_MARKER}] a[href]`)];
  return links.filter((link) => link.getAttribute('href') === address);
}
