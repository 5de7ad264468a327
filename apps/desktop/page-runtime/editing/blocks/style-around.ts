/** Takes a style off words that have it from an element around them. What else stands in that keeps it. */
import { elementIdOf, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { dropEmptyStyle } from '../../core/operations/clean-markup.ts';
import { renamed } from './inline-tags.ts';

type StyleProperty = 'fontSize' | 'fontFamily' | 'color' | 'backgroundColor';

/** `words` is the element that holds them, in a line of the text. */
export function takeOutOfStyle(words: Element, property: StyleProperty, line: Element | null): void {
  if (property === 'backgroundColor')
    for (const mark of words.querySelectorAll('mark')) mark.replaceWith(...mark.childNodes);
  for (let around = styledAround(words, property, line); around; ) {
    for (const side of ['before', 'after'] as const) partFrom(around, words, side);
    const own = around.localName === 'mark' ? (renamed(around, 'span') as HTMLElement) : around;
    own.style[property] = '';
    dropEmptyStyle(own);
    around = styledAround(words, property, line);
  }
}

function styledAround(words: Element, property: StyleProperty, line: Element | null): HTMLElement | null {
  for (let at = words.parentElement; at && at !== line; at = at.parentElement) {
    if (at.matches('[contenteditable="false"], [data-lx-object]')) return null;
    if (at.style?.[property] || (property === 'backgroundColor' && at.localName === 'mark')) return at;
  }
  return null;
}

/** What stands on that side of the words goes into a copy of the element. */
function partFrom(around: Element, words: Element, side: 'before' | 'after'): void {
  const rest = document.createRange();
  rest.selectNodeContents(around);
  if (side === 'before') rest.setEndBefore(words);
  else rest.setStartAfter(words);
  if (!rest.toString() && !rest.cloneContents().querySelector('img, br')) return;
  const copy = around.cloneNode(false) as Element;
  copy.append(rest.extractContents());
  around[side](copy);
  // Elements that were cut in two are there twice now. Others may be what a link leads to.
  const cut = [around, ...around.querySelectorAll('*')];
  const [marks, names] = [new Set(cut.map(elementIdOf)), new Set(cut.map(({ id }) => id))];
  for (const half of [copy, ...copy.querySelectorAll('*')]) {
    if (marks.has(elementIdOf(half))) removeElementIds(half);
    if (names.has(half.id)) half.removeAttribute('id');
  }
}
