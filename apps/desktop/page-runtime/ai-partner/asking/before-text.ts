/**
 * The text that an ask shows of what stands before the caret: the last blocks whole, and of the section above them the first
 * line of each. Only these are read, however long the page is.
 */
import { markedBefore } from '../reading/caret-text.ts';
import { joinEntries, type PageEntry } from '../reading/page-entries.ts';
import type { CaretSpot } from './state.ts';

export const SECTION_LINE_CHARS = 160;
const WHOLE = 4;
const SHORTENED = 16;

/** Without `marks` the caret's own line goes as plain text. */
export function beforeFor({ cell, before, entries, idx, block, r, surface }: CaretSpot, marks = true): string {
  if (cell) return cell.before;
  const own = entries[idx];
  if (!own) return before;
  const box = surface === 'deck' ? block.closest('[data-lumivex-box]') : null;
  const sent = writtenBefore(entries, idx, (entry) => !box || box.contains(entry.el));
  const gap = !sent.length ? '' : sent.at(-1)!.list && own.list ? '\n' : '\n\n';
  const text = marks && !own.heading ? markedBefore(block, r, before) : before;
  return joinEntries(sent) + gap + markerOf(own) + text;
}

/** The last blocks up to an index, as far as somebody has written something in them. */
export function lastWritten(entries: readonly PageEntry[], end: number, count = WHOLE): PageEntry[] {
  const found: PageEntry[] = [];
  for (let at = end - 1; at >= 0 && found.length < count; at--) {
    if (isWritten(entries[at]!)) found.unshift(entries[at]!);
  }
  return found;
}

export function isWritten({ line }: PageEntry): boolean {
  return /[\p{L}\p{N}]/u.test(line.replace(/^\s*(?:\d+|[a-z])[.)]\s*/i, ''));
}

/** What a heading or an item begins with in the notation. */
export function markerOf({ heading, list, line }: PageEntry): string {
  return (heading && /^#+ /.exec(line)?.[0]) || (list && /^(?:-|\d+\.) /.exec(line)?.[0]) || '';
}

function writtenBefore(
  entries: readonly PageEntry[],
  idx: number,
  isNear: (entry: PageEntry) => boolean,
): PageEntry[] {
  const near = entries.slice(0, idx).filter((entry, at) => at >= idx - SCANNED && isNear(entry));
  const whole = lastWritten(near, near.length);
  if (whole.some(({ heading }) => heading)) return whole;
  const above = whole[0] ? near.indexOf(whole[0]) : 0;
  const heading = near.findLastIndex((entry, at) => at < above && entry.heading && isWritten(entry));
  if (heading < 0) return whole;
  const between = lastWritten(near.slice(heading + 1, above), above - heading - 1, SHORTENED);
  return [near[heading]!, ...between.map(shortened), ...whole];
}

/** A heading that lies further back says little about the place. */
const SCANNED = 2000;

function shortened(entry: PageEntry): PageEntry {
  const [first = '', ...more] = entry.line.split('\n');
  if (first.length <= SECTION_LINE_CHARS && !more.length) return entry;
  return { ...entry, line: `${first.slice(0, SECTION_LINE_CHARS).trimEnd()}…` };
}
