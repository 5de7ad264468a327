// Keeps an edit inside the elements that the person selected.
import { applyPatchBlocks, type Span } from './apply-patch.ts';
import { selectionRanges } from './element-range.ts';
import type { PatchBlock } from './patch-reply.ts';

/** Leaves out the blocks whose quote stands only elsewhere. One that has no exact place may still find a loose one. */
export function dropOutsideSelection(
  page: string,
  blocks: readonly PatchBlock[],
  ranges: readonly Span[],
): { blocks: PatchBlock[]; dropped: number } {
  const selected = ranges.map(({ start, end }) => page.slice(start, end));
  const kept = blocks.filter(
    ({ search }) => !page.includes(search) || selected.some((markup) => markup.includes(search)),
  );
  return { blocks: kept, dropped: blocks.length - kept.length };
}

/** Whether all that lies between the ranges is still there, in its order. */
export function onlySelectionChanged(before: string, after: string, ranges: readonly Span[]): boolean {
  if (ranges.length === 0) return before === after;
  const pieces = ranges.map(({ start }, at) => before.slice(ranges[at - 1]?.end ?? 0, start));
  const first = pieces[0]!;
  const last = before.slice(ranges.at(-1)!.end);
  const lastStart = after.length - last.length;
  if (!after.startsWith(first) || !after.endsWith(last) || first.length > lastStart) return false;
  let at = first.length;
  for (const piece of pieces.slice(1)) {
    const found = after.indexOf(piece, at);
    if (found === -1) return false;
    at = found + piece.length;
  }
  return at <= lastStart;
}

/** Puts the blocks into the one selected element, where the same text elsewhere doesn't count. Null when they don't fit. */
export function applyInSelection(
  page: string,
  blocks: readonly PatchBlock[],
  selected: readonly unknown[],
  ids: readonly string[],
): { html: string; applied: number } | null {
  if (selected.length !== 1 || blocks.length === 0) return null;
  const html = page.replaceAll('\r\n', '\n');
  const [range] = selectionRanges(html, ids);
  if (!range) return null;
  const result = applyPatchBlocks(html.slice(range.start, range.end), [...blocks]);
  if (!result.ok) return null;
  return { html: html.slice(0, range.start) + result.html + html.slice(range.end), applied: result.applied };
}
