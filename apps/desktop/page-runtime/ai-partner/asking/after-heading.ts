/** After a heading or a slide's title, whole boxes can follow instead of words. */
import type { CaretSpot } from './state.ts';

const SENTENCE = /[.!?…:;,。！？]["'”’)]*$/;
/** The line goes on: it ends with a joining word or mark. */
const OPEN_END = /(?:[,:;(\-–—/&+]|\b(?:and|or|the|a|an|of|for|to|with|in|on|at|by|from))$/i;
const MOST_WORDS = 12;

export function canBoxesFollow({ surface, before, after, block, cell }: CaretSpot): boolean {
  const line = before.trim();
  if (surface === 'doc' || cell || after.trim() || !line || OPEN_END.test(line)) return false;
  if (/^h[1-6]$/.test(block.localName)) return true;
  return (
    surface === 'deck' && !SENTENCE.test(line) && line.split(/\s+/).length <= MOST_WORDS && isInTopBox(block)
  );
}

function isInTopBox(block: Element): boolean {
  const box = block.closest('[data-lumivex-box]');
  const slide = box?.closest('[data-lumivex-slide]');
  if (!box || !slide) return false;
  const { top } = box.getBoundingClientRect();
  return [...slide.querySelectorAll('[data-lumivex-box]')].every(
    (other) => other === box || other.getBoundingClientRect().top >= top,
  );
}
