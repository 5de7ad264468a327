/**
 * A list or a quote in a language that is written from right to left has its marks and its bar at the right. Paragraphs
 * turn by themselves; a mark only does when its list says so.
 */
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { joinSteps } from '../session/text-session.ts';

export function installOwnDirection(): void {
  // Before what was typed is taken down: the mark belongs to that.
  document.addEventListener('input', followOwnWords, true);
  joinSteps(followOwnWords);
}

function followOwnWords(): void {
  const inner = elementOf(getSelection()?.anchorNode)?.closest(FOLLOWS);
  for (let block = inner; block; block = block.parentElement?.closest(FOLLOWS)) turnAsItsWords(block);
}

/** From then on the browser goes by the words, whatever becomes of them. */
function turnAsItsWords(block: Element): void {
  if (block.hasAttribute('dir') || block.closest(SET_BY_AUTHOR)) return;
  if (BEGINS_AT_RIGHT.test(block.textContent) && getComputedStyle(block).direction === 'ltr')
    block.setAttribute('dir', 'auto');
}

/** Browsers copy no direction: a pasted list gets its own as one that is written does, and a table has its first column at that side. */
export function turnPasted(content: ParentNode): void {
  for (const block of content.querySelectorAll(MARKED))
    if (!block.closest('[dir]') && BEGINS_AT_RIGHT.test(block.textContent)) block.setAttribute('dir', 'auto');
  for (const table of content.querySelectorAll('table')) {
    const words = Array.from(table.querySelectorAll('td, th'), (cell) => cell.textContent).filter((text) =>
      /\p{L}/u.test(text),
    );
    const atRight = words.filter((text) => BEGINS_AT_RIGHT.test(text));
    if (!table.closest('[dir]') && atRight.length > words.length / 2) table.setAttribute('dir', 'rtl');
  }
}

const MARKED = 'ul, ol, blockquote';
const FOLLOWS = `[data-lx-doc-tab] :is(${MARKED})`;
const SET_BY_AUTHOR = '[data-lx-doc-tab] [dir]:not([dir="auto" i])';
/** Hebrew, Arabic and their relatives. */
const BEGINS_AT_RIGHT = /^[^\p{L}]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/u;
