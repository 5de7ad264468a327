/** The words that stand across every page of a paged document. They are drawn by the runtime and never saved as text. */
import { WATERMARK_ATTR } from '#shared/documents/document-markup.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { chromeElement, chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { onAttributesChanged, whenParsed } from '../../core/hygiene/page-watch.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { documentRoot } from '../session/document-places.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';
import { setAttrs } from './attribute-changes.ts';

export const WATERMARK_COMMANDS: ToolbarCommands = {
  // Only sets the attribute. The painting follows from the watcher that `installWatermarks` sets
  // up, which is why an undo repaints as well. Words are trimmed and cut to LONGEST, and blank
  // ones become null.
  docWatermark({ value = '' }) {
    const root = documentRoot();
    if (root && !blockedByReadOnly())
      setAttrs([[root, WATERMARK_ATTR, value.trim().slice(0, LONGEST) || null]], 'Watermark');
  },
};

/** Follows the document's settings, whoever changes them: the person, an undo, somebody else. */
export function installWatermarks(): void {
  chromeStyle('lx-doc-watermark-css', 'doc-watermark-css', LOOK);
  const paintAll = () => {
    for (const tab of document.querySelectorAll<HTMLElement>(DOC_TAB)) paintWatermarks(tab, PAGE_GAP);
  };
  whenParsed(() => {
    // Without a watermark the first painting is spared, but the watcher is needed in any case, as
    // one may be added later.
    if (document.querySelector(`[${WATERMARK_ATTR}]`)) paintAll();
    onAttributesChanged([WATERMARK_ATTR, 'data-lx-doc-mode'], paintAll);
  });
}

/** Draws the words on each page of a tab anew. Pages end at the gaps. */
export function paintWatermarks(tab: HTMLElement, gapSelector: string): void {
  // Old marks go before anything is decided, so that repainting doesn't stack them and a removed
  // watermark leaves none behind.
  for (const old of tab.querySelectorAll(`[${OVERLAY_ATTR}="${KIND}"]`)) old.remove();
  const root = tab.closest('[data-lx-doc]');
  const text = root?.getAttribute(WATERMARK_ATTR);
  if (!text || root?.getAttribute('data-lx-doc-mode') !== 'paged') {
    document.documentElement.removeAttribute(SHOWN_ATTR);
    return;
  }
  document.documentElement.setAttribute(SHOWN_ATTR, '');
  const sheet = tab.getBoundingClientRect();
  const gaps = [...tab.querySelectorAll(gapSelector)].map((gap) => gap.getBoundingClientRect());
  // The marks are placed absolutely, so their offsets count from the nearest positioned ancestor:
  // the tab itself, or its `offsetParent` if the tab is static.
  const holder = (
    tab.offsetParent && getComputedStyle(tab).position === 'static' ? tab.offsetParent : tab
  ) as HTMLElement;
  const from = holder.getBoundingClientRect();
  // Two gaps make three pages. The first starts at the top of the sheet and the last ends at its
  // bottom, where no gap is found. A sheet from 0 to 2000 with a gap from 980 to 1020 has its
  // marks at 490 and 1510.
  for (let page = 0; page <= gaps.length; page++) {
    const top = gaps[page - 1]?.bottom ?? sheet.top;
    const bottom = gaps[page]?.top ?? sheet.bottom;
    // A remnant lower than this gets no words, which would hardly fit.
    if (bottom - top < LOWEST_PAGE_PX) continue;
    const mark = chromeElement('div', KIND);
    mark.className = 'lx-doc-watermark';
    mark.setAttribute('aria-hidden', 'true');
    mark.setAttribute('contenteditable', 'false');
    mark.textContent = text;
    // The rectangles are relative to the window, hence the holder's own place is taken off and its
    // scrolling added. This is the middle of the page; the style then lifts the mark by half its
    // height.
    mark.style.top = `${(top + bottom) / 2 - from.top + holder.scrollTop}px`;
    mark.style.left = `${sheet.left - from.left + holder.scrollLeft}px`;
    mark.style.width = `${sheet.width}px`;
    tab.append(mark);
  }
}

const KIND = 'doc-watermark';
const PAGE_GAP = '[data-lxp-page-gap]';
/** On the page while watermarks are shown. */
const SHOWN_ATTR = 'data-lx-editor-watermarks';
const LOWEST_PAGE_PX = 80;
const LONGEST = 40;

/**
 * Marks let clicks and selections through to the text, and `exact` asks the browser to print the
 * faint colour as it is.
 */
const LOOK = `
.lx-doc-watermark {
  position: absolute;
  z-index: 0;
  transform: translateY(-50%) rotate(-32deg);
  color: #14201c;
  opacity: 0.09;
  font: 700 min(88px, 11vw) / 1.1 system-ui, sans-serif;
  letter-spacing: 0.04em;
  text-align: center;
  overflow-wrap: anywhere;
  pointer-events: none;
  user-select: none;
  -webkit-user-select: none;
}
@media print { .lx-doc-watermark { print-color-adjust: exact; -webkit-print-color-adjust: exact; } }`;
