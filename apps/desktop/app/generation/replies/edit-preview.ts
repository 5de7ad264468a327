// The page as it will look once an edit is done, worked out from as much of the reply as has arrived. Every function
// reads the whole reply so far, and none fails.
import { applyPatchBlocks } from '#shared/page/patch/apply-patch.ts';
import {
  CLOSE,
  isWholeDocument,
  type PatchBlock,
  scanBlocks,
  withoutOpeningFence,
} from '#shared/page/patch/patch-reply.ts';
import { balancedPrefix, structuralSuffix, tags } from './whole-elements.ts';

export interface PatchStreamRead {
  blocks: PatchBlock[];
  /** The block whose replacement is still being written. */
  partial: PatchBlock | null;
  /** The reply is a whole new page. */
  document: boolean;
}

/** Stands in the stream of a page where its reply starts over. */
export const LANE_RESET_MARK = '\u0000lane-reset\u0000';

export function readPatchStream(reply: string | null | undefined): PatchStreamRead {
  const text = withoutOpeningFence(reply);
  if (isWholeDocument(text)) return { blocks: [], partial: null, document: true };
  const { blocks, unfinished } = scanBlocks(text);
  if (unfinished?.lacks !== 'close') return { blocks, partial: null, document: false };
  const { search, replace } = unfinished.soFar;
  return { blocks, partial: { search, replace: withoutBegunClose(replace) }, document: false };
}

/** A block that doesn't fit is passed over: this is only for watching. */
export function composeEditPreview(page: string | null | undefined, reply: string | null | undefined): string {
  if (!page) return '';
  const text = (reply ?? '').split(LANE_RESET_MARK).at(-1)!;
  const { blocks, partial, document } = readPatchStream(text);
  if (document) return composeRewrite(page, withoutOpeningFence(text).trimStart());
  const interim = partial && partialReplace(partial.search, partial.replace);
  const all = partial && interim !== null ? [...blocks, { search: partial.search, replace: interim }] : blocks;
  return all.reduce((html, block) => {
    const result = applyPatchBlocks(html, [block]);
    return result.ok ? result.html : html;
  }, page);
}

/**
 * What stands in the place of a block's quote while its replacement is written: the new elements that are whole, then
 * the old ones from where the two part. Null while the replacement has said nothing new.
 */
export function partialReplace(search: string, soFar: string): string | null {
  const shown = balancedPrefix(soFar);
  if (search.startsWith(shown.trimEnd())) return null;
  let common = 0;
  while (common < search.length && shown[common] === search[common]) common++;
  const resume = common === search.length ? common : (tags(search.slice(0, common)).at(-1)?.end ?? 0);
  return shown + structuralSuffix(search.slice(resume));
}

/** The beginning of the new page, and the old page from the place that it has reached. */
export function composeRewrite(page: string, streamed: string): string {
  const prefix = streamed.slice(0, streamed.lastIndexOf('>') + 1);
  if (!prefix) return page;
  /** Where the old page goes on after the last `length` characters before `end`. */
  const after = (end: number, length: number): number | null => {
    const at = length > end ? -1 : nearest(page, prefix.slice(end - length, end), end);
    return at === -1 ? null : at + length;
  };
  for (const length of [...TAILS, ...SHORT_TAILS]) {
    const from = after(prefix.length, length);
    if (from !== null && (TAILS.includes(length) || Math.abs(from - prefix.length) <= SHORT_REACH)) {
      return prefix + page.slice(from);
    }
  }
  for (let back = BACK_STEP; back <= MAX_BACK && prefix.length - back >= SHORTEST_WINDOW; back += BACK_STEP) {
    const end = prefix.length - back;
    const from = after(end, Math.min(WINDOW, end));
    if (from !== null) return prefix + page.slice(from);
  }
  return prefix;
}

/** The occurrence that ends nearest to `near`, among the first fifty; -1 without one. */
export function nearest(haystack: string, needle: string, near: number): number {
  const distance = (at: number) => Math.abs(at + needle.length - near);
  let best = -1;
  let at = haystack.indexOf(needle);
  for (let seen = 0; at !== -1 && seen < MOST_OCCURRENCES; seen++, at = haystack.indexOf(needle, at + 1)) {
    if (best === -1 || distance(at) < distance(best)) best = at;
  }
  return best;
}

const TAILS = [160, 80, 40];
/** So few characters stand in many places: they count only near the place that the new page has reached. */
const SHORT_TAILS = [24, 12];
const SHORT_REACH = 400;
const BACK_STEP = 40;
const MAX_BACK = 2000;
const WINDOW = 60;
const SHORTEST_WINDOW = 40;
const MOST_OCCURRENCES = 50;

function withoutBegunClose(replace: string): string {
  const lineStart = replace.lastIndexOf('\n') + 1;
  const line = replace.slice(lineStart);
  return line && CLOSE.startsWith(line) ? replace.slice(0, Math.max(0, lineStart - 1)) : replace;
}
