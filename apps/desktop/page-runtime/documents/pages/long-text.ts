/**
 * In a text of thousands of paragraphs the browser lays out and paints only those near the window. That needs paragraphs
 * that stand by themselves: not beside a floating picture, not with numbers that are counted through the text.
 */
import { CAPTION_ATTR, FOOTNOTE_ATTR, LINE_NUMBERS_ATTR } from '#shared/documents/document-markup.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { showCaret } from '../../editing/clipboard/place-pasted.ts';

/** Looks again whether these tabs are long. In pages, every line has to be known. */
export function easeLongTexts(tabs: readonly HTMLElement[], isPaged: boolean): void {
  for (const tab of tabs) {
    const isLong =
      !isPaged && tab.childElementCount > MANY && !tab.querySelector(BOUND) && !tab.closest(NUMBERED);
    if (isLong) chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
    if (isLong !== tab.hasAttribute(LONG_ATTR)) tab.toggleAttribute(LONG_ATTR, isLong);
  }
}

/** The browser jumps by heights that it guesses. Once the paragraphs there are laid out, the caret may be out of sight. */
export function installLongTexts(): void {
  document.addEventListener('keydown', ({ key, ctrlKey, metaKey }) => {
    const isJump = (ctrlKey || metaKey) && /^(End|Home|ArrowUp|ArrowDown)$/.test(key);
    if (isJump && document.querySelector(`[${LONG_ATTR}]`)) setTimeout(showCaret, LAID_OUT_MS);
  });
}

const LAID_OUT_MS = 80;
const MANY = 1500;
const LONG_ATTR = 'data-lxp-long';
const NUMBERED = `[${LINE_NUMBERS_ATTR}]`;
const BOUND = `[data-lx-flow^="wrap"], [style*="float"], [${FOOTNOTE_ATTR}], [${CAPTION_ATTR}]`;

/** What hangs out of its paragraph would be cut off. */
const LOOK = `
[${LONG_ATTR}] > p:not([style]) {
  content-visibility: auto;
  contain-intrinsic-height: auto 3lh;
}
@media print { [${LONG_ATTR}] > p { content-visibility: visible; } }`;
