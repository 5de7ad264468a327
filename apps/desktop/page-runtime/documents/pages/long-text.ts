/**
 * In a text of thousands of paragraphs the browser lays out and paints only those near the window. That needs paragraphs
 * that stand by themselves: not beside a floating picture, not with numbers that are counted through the text.
 */
import { CAPTION_ATTR, FOOTNOTE_ATTR, LINE_NUMBERS_ATTR } from '#shared/documents/document-markup.ts';
import { chromeStyle } from '../../core/frame/runtime-chrome.ts';
import { showCaret } from '../../editing/clipboard/place-pasted.ts';
import { FLOATS } from './flow-units.ts';

/** Looks again whether these tabs are long. In pages, every line has to be known. */
export function easeLongTexts(tabs: readonly HTMLElement[], isPaged: boolean): void {
  for (const tab of tabs) {
    const isLong =
      !isPaged && tab.childElementCount > MANY && !tab.querySelector(BOUND) && !tab.closest(NUMBERED);
    if (isLong) chromeStyle('lx-long-text-css', 'doc-long-text-css', LOOK);
    if (!isLong) {
      tab.removeAttribute(LONG_ATTR);
      continue;
    }
    const kind = /^(block|flow-root)$/.test(getComputedStyle(tab).display) ? 'block' : '';
    if (tab.getAttribute(LONG_ATTR) !== kind) tab.setAttribute(LONG_ATTR, kind);
  }
}

/**
 * Keys that take the caret far away need to know every line between here and there: for them, the text is laid out whole.
 */
export function installLongTexts(): void {
  const onKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent) => {
    const isFar =
      /^Page/.test(key) || ((ctrlKey || metaKey || altKey) && /^(End|Home|Arrow(Up|Down))$/.test(key));
    const tabs = isFar ? [...document.querySelectorAll(`[${LONG_ATTR}]`)] : [];
    if (!tabs.length) return;
    const kinds = tabs.map((tab) => tab.getAttribute(LONG_ATTR)!);
    for (const tab of tabs) tab.removeAttribute(LONG_ATTR);
    setTimeout(() => {
      tabs.forEach((tab, at) => {
        tab.setAttribute(LONG_ATTR, kinds[at]!);
      });
      requestAnimationFrame(() => requestAnimationFrame(showCaret));
    });
  };
  document.addEventListener('keydown', onKey, true);
}

const MANY = 1500;
const LONG_ATTR = 'data-lxp-long';
const NUMBERED = `[${LINE_NUMBERS_ATTR}]`;
const BOUND = `${FLOATS}, [${FOOTNOTE_ATTR}], [${CAPTION_ATTR}]`;

/**
 * What hangs out of its paragraph would be cut off. A tab whose margins may reach out of it is laid out paragraph by
 * paragraph with every letter, so it keeps them in.
 */
const LOOK = `
[${LONG_ATTR}="block"] { display: flow-root; }
[${LONG_ATTR}] > p:not([style]) {
  content-visibility: auto;
  contain-intrinsic-height: auto 3lh;
}
@media print { [${LONG_ATTR}] > p { content-visibility: visible; } }`;
