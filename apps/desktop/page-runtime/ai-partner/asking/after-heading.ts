/** After a heading or a slide's title, whole boxes can follow instead of words. */
import { isTitleBox } from '../boxes/geometry.ts';
import type { CaretSpot } from './state.ts';

const SENTENCE = /[.!?…:;,。！？]["'”’)]*$/;
/** The line goes on: it ends with a joining word or mark. */
const OPEN_END = /(?:[,(\-–—/&+]|\b(?:and|or|the|a|an|of|for|to|with|in|on|at|by|from))$/i;
const MOST_WORDS = 12;

export function canBoxesFollow({ surface, before, after, block, cell }: CaretSpot): boolean {
  const line = before.trim();
  if (surface === 'doc' || cell || after.trim() || !line || OPEN_END.test(line)) return false;
  if (/^h[1-6]$/.test(block.localName)) return true;
  return (
    surface === 'deck' && !SENTENCE.test(line) && line.split(/\s+/).length <= MOST_WORDS && isTitleBox(block)
  );
}
