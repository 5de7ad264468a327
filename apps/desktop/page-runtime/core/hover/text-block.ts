/** Which element the words at a place belong to: the one that is selected, and opened for typing, as their text. */
import { elementOf } from '../frame/runtime-chrome.ts';

/** Elements that are edited as text, by tag name. Words inside them (`strong`, `em`) belong to them. */
export const EDITABLE_TAGS = new Set(
  'p h1 h2 h3 h4 h5 h6 li span blockquote figcaption td th caption dt dd label summary legend address pre'.split(
    ' ',
  ),
);

/**
 * Any other block counts where words stand in it directly: most pages are made of such `div`s. Words in bold that stand in
 * the page's body itself have only their own element.
 */
export function __lxInnermostEditable(
  target: EventTarget | null,
  { spans = true }: { spans?: boolean } = {},
): Element | null {
  let block: Element | null = null;
  let inline: Element | null = null;
  for (let at = elementOf(target); at && at !== document.body; at = at.parentElement) {
    if (EDITABLE_TAGS.has(at.localName) && (spans || at.localName !== 'span')) return at;
    if (block) continue;
    if (isInline(at)) {
      inline = at;
      continue;
    }
    block = at;
    if (holdsWords(at)) return at;
  }
  return block ? null : inline;
}

export function isInline(el: Element): boolean {
  return /^(inline|contents)/.test(getComputedStyle(el).display);
}

/** Where a block has so many parts without a word between them, it is a list of other things. */
const MOST_PARTS = 100;

/** Words of its own, or in a `strong` or the like that stands in its line. */
function holdsWords(block: Element): boolean {
  let parts = 0;
  for (const node of block.childNodes) {
    if (++parts > MOST_PARTS) return false;
    if (node instanceof Text ? /\S/.test(node.data) : node instanceof HTMLElement && isWord(node)) return true;
  }
  return false;
}

function isWord(el: Element): boolean {
  return !el.matches(TEXT_OF_ITS_OWN) && /\S/.test(el.textContent) && isInline(el);
}

const TEXT_OF_ITS_OWN = `${[...EDITABLE_TAGS].join()}, a, button, select, textarea, script, style, template, noscript`;
