/** Colours the words that comments are about, and those that one is being written about, without touching the page. */
import { chromeStyle } from '../core/frame/runtime-chrome.ts';

export function markWords(words: Range[], kind: 'commented' | 'draft'): void {
  if (!('highlights' in CSS)) return;
  chromeStyle('lx-comment-words', 'comment-words', CSS_TEXT);
  const name = `lx-${kind}`;
  if (words.length) CSS.highlights.set(name, new Highlight(...words));
  else CSS.highlights.delete(name);
}

const CSS_TEXT = `
::highlight(lx-commented) { background-color: rgba(233,178,45,0.28); }
::highlight(lx-draft) { background-color: rgba(233,178,45,0.5); }
:root[data-lxp-comment-view="hide"]::highlight(lx-commented), [data-lxp-comment-view="hide"] ::highlight(lx-commented) { background-color: transparent; }
`;
