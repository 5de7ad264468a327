/** Colours the words that comments are about, and those that one is being written about, without touching the page. */
import { chromeStyle } from '../core/frame/runtime-chrome.ts';

export function markWords(words: Range[], kind: 'commented' | 'draft'): void {
  if (!('highlights' in CSS)) return;
  const name = `lx-${kind}`;
  if (!words.length) {
    CSS.highlights.delete(name);
    return;
  }
  declareLook();
  CSS.highlights.set(name, new Highlight(...words));
}

/**
 * Said of the root, the colours reach all words. Said of every element, each would have two styles more, and a long page
 * would take half as long again to be styled: that is for browsers in which elements don't take them over.
 */
function declareLook(): void {
  if (document.getElementById(STYLE_ID)) return;
  chromeStyle(STYLE_ID, 'comment-words', lookOf(':root'));
  const reached = getComputedStyle(document.body, '::highlight(lx-draft)').backgroundColor;
  if (reached !== DRAFT) chromeStyle(STYLE_ID, 'comment-words', `${lookOf(':root')}${lookOf(':root ')}`);
}

const STYLE_ID = 'lx-comment-words';
const DRAFT = 'rgba(233, 178, 45, 0.5)';

const lookOf = (place: string) => `
${place}::highlight(lx-commented) { background-color: rgba(233, 178, 45, 0.28); }
${place}::highlight(lx-draft) { background-color: ${DRAFT}; }
${place.replace(':root', ':root[data-lxp-comment-view="hide"]')}::highlight(lx-commented) { background-color: transparent; }`;
