/** What the writer is told with each ask: the text around the caret, and how much room there is. */
import type { DocAutocompleteRequest, WriterAsk } from '#shared/page/making/writer-ask.ts';
import { wordDone } from '../lexicon/rank.ts';
import { splitCaret } from '../lexicon/tokens.ts';
import { joinEntries } from '../reading/page-entries.ts';
import { beforeFor, isWritten, markerOf } from './before-text.ts';
import { declinedAt } from './outcomes.ts';
import type { Autocomplete, AutocompleteContext, CaretSpot } from './state.ts';

const CURSOR = '⟨CURSOR⟩';
const NEXT_BLOCKS = 3;
const NEXT_CHARS = 600;

export interface AskHow {
  forced?: boolean;
  /** The last suggestion was taken just now. */
  taken?: boolean;
  /** What the person wants written here, in their own words. */
  instruction?: string;
  /** Letters before the caret that don't count: they opened a menu. */
  skip?: number;
}

/** Without what is empty. */
export function requestFor(
  partner: Autocomplete,
  spot: CaretSpot,
  { id }: AutocompleteContext,
  { forced, taken, instruction, skip = 0 }: AskHow = {},
): DocAutocompleteRequest {
  const { cell, surface } = spot;
  const before = beforeFor(spot);
  const declined = instruction ? [] : declinedAt(partner, spot);
  const box = surface === 'deck' ? boxAsk(spot, skip) : null;
  const next = surface === 'deck' ? '' : nextText(spot);
  const { words, ghost } = partner.state;
  const isWhole =
    !skip && ghost?.source !== 'local' && wordDone(words, splitCaret(spot.before.slice(-200)).prefix);
  return {
    contextId: id,
    before: skip ? before.slice(0, -skip) : before,
    ...(spot.after && { after: spot.after }),
    ...(next && { next }),
    ...(declined.length > 0 && { declined }),
    ...(instruction && { instruction }),
    ...(box && { box }),
    ...(cell && { cell: { column: cell.column, room: cell.room } }),
    ...(isWhole && { wordDone: true }),
    ...(forced && { forced: true }),
    ...(taken && { taken: true }),
  };
}

/** The blocks that follow. */
export function nextText({ entries, idx }: Pick<CaretSpot, 'entries' | 'idx'>): string {
  if (idx < 0) return '';
  const following = entries.slice(idx + 1, idx + 1 + 2 * NEXT_BLOCKS).filter(isWritten);
  return joinEntries(following.slice(0, NEXT_BLOCKS)).slice(0, NEXT_CHARS);
}

/** The slide as text, with the caret in it. */
function boxAsk({ entries, idx, block, before, after }: CaretSpot, skip: number): WriterAsk['box'] | null {
  const slide = block.closest('[data-lumivex-slide]');
  const box = block.closest<HTMLElement>('[data-lumivex-box]');
  if (!slide || !box) return null;
  const written = skip ? before.slice(0, -skip) : before;
  const caretLine = `${entries[idx] ? markerOf(entries[idx]) : ''}${written}${CURSOR}${after}`;
  const lines = entries.flatMap((entry, at) =>
    at === idx ? [caretLine] : isWritten(entry) ? [entry.line] : [],
  );
  if (idx < 0) lines.push(caretLine);
  const slides = [...document.querySelectorAll('[data-lumivex-slide]')];
  return {
    slide: lines.join('\n'),
    n: slides.indexOf(slide) + 1,
    of: slides.length,
    room: roomIn(box, block),
  };
}

/** About how many more letters a box holds. */
function roomIn(box: HTMLElement, block: HTMLElement): number {
  const { fontSize, lineHeight } = getComputedStyle(block);
  const size = Number.parseFloat(fontSize) || 16;
  const height = Number.parseFloat(lineHeight) || size * 1.3;
  const letters =
    Math.floor(box.clientWidth / (size * 0.5)) * Math.max(1, Math.floor(box.clientHeight / height));
  return Math.min(600, Math.max(12, letters - box.textContent.trim().length));
}
