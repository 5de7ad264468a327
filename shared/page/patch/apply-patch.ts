// Puts the blocks of a patch into a page. A block goes only where its quote stands exactly once: no place is ever
// chosen among several.
import type { PatchBlock } from './patch-reply.ts';

export interface PatchFailure {
  index: number;
  reason: 'empty-search' | 'ambiguous' | 'not-found';
  matches: number;
}

export type PatchApplyResult =
  /** `loose` counts the blocks whose quote was indented otherwise than the page. */
  | { ok: true; html: string; applied: number; loose: number }
  /** `partial` is the page with the blocks before the failure. */
  | { ok: false; failures: [PatchFailure]; applied: number; partial: string };

export interface Span {
  start: number;
  end: number;
}

/** Each block works on the page as those before it left it. The result has line feeds only. */
export function applyPatchBlocks(page: string | null | undefined, blocks: PatchBlock[]): PatchApplyResult {
  let html = (page ?? '').replaceAll('\r\n', '\n');
  let loose = 0;
  for (const [index, { search, replace }] of blocks.entries()) {
    const isBlank = !search.trim();
    const exact = isBlank ? [] : occurrences(html, search);
    const spans = exact.length > 0 ? exact : looseSpans(html, search);
    const [span] = spans;
    if (!span || spans.length > 1) {
      const reason = isBlank ? 'empty-search' : span ? 'ambiguous' : 'not-found';
      return { ok: false, failures: [{ index, reason, matches: spans.length }], applied: index, partial: html };
    }
    if (exact.length === 0) loose++;
    html = html.slice(0, span.start) + replace + html.slice(span.end);
  }
  return { ok: true, html, applied: blocks.length, loose };
}

/** The runs of whole lines that read as the quote does, but for the space at their ends. */
export function looseSpans(html: string, search: string): Span[] {
  if (!search.trim()) return [];
  const wanted = search.trim().split('\n');
  let at = 0;
  const lines = html.split('\n').map((line) => {
    const start = at;
    at += line.length + 1;
    return { start, end: at - 1, text: line.trim() };
  });
  return lines.flatMap(({ start }, first) =>
    wanted.every((line, n) => lines[first + n]?.text === line.trim())
      ? [{ start, end: lines[first + wanted.length - 1]!.end }]
      : [],
  );
}

function occurrences(html: string, search: string): Span[] {
  const spans: Span[] = [];
  for (let start = html.indexOf(search); start !== -1; start = html.indexOf(search, start + 1)) {
    spans.push({ start, end: start + search.length });
  }
  return spans;
}
