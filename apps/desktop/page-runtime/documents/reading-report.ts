/** Tells the shell which heading of the tab on stage is being read, whenever that changes. */

import { LANDED_ATTR } from '#shared/documents/document-markup.ts';
import { onHostMessage, postToHost } from '../core/frame/host-link.ts';
import { getElementId } from '../core/identity/element-ids.ts';

/** Nothing is told while no tab is on stage. */
export function reportDocReading(): void {
  try {
    const tab = document.querySelector('[data-lx-doc-tab][data-lxp-on-stage]');
    if (!tab) return;
    const headings = [...tab.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6')].filter(
      (heading) =>
        heading.textContent?.trim() && heading.getClientRects().length && !heading.closest('[data-lx-object]'),
    );
    // Who has just gone to a heading reads that one, though it stands in the middle of the window.
    const landed = headings.find((each) => each.hasAttribute(LANDED_ATTR));
    const heading = landed ?? headingBeingRead(tab.getBoundingClientRect(), headings);
    const id = heading ? heading.id || getElementId(heading) || '' : '';
    if (id === told) return;
    told = id;
    postToHost('doc:reading', { id });
  } catch {
    // The next scroll tells it.
  }
}

/** In the next picture; while the page scrolls, or somebody writes at its end, a few times a second. */
export function reportReadingSoon(): void {
  cancelAnimationFrame(waiting);
  clearTimeout(resting);
  const rest = asked + EVERY_MS - performance.now();
  if (rest > 0) resting = setTimeout(reportReadingSoon, rest);
  else
    waiting = requestAnimationFrame(() => {
      asked = performance.now();
      reportDocReading();
    });
}

export function installReadingReport(): void {
  onHostMessage('doc:configure', reportReadingSoon);
  document.addEventListener('scroll', reportReadingSoon, { capture: true, passive: true });
}

/** How far down the window one reads. */
const READING_LINE = 0.28;

let told: string | null = null;
let waiting = 0;
let resting: ReturnType<typeof setTimeout> | undefined;
/** When it was looked at last. */
let asked = Number.NEGATIVE_INFINITY;
const EVERY_MS = 150;

function headingBeingRead(tab: DOMRect, headings: HTMLElement[]): HTMLElement | undefined {
  const height = innerHeight || 800;
  if (tab.top >= -4) return headings[0];
  const isEnd = tab.bottom <= height + 4;
  const line = isEnd ? height - 40 : height * READING_LINE;
  const next = headings.findIndex((heading) => {
    const { top } = heading.getBoundingClientRect();
    return isEnd ? top >= line : top > line;
  });
  return next < 0 ? headings.at(-1) : headings[Math.max(0, next - 1)];
}
