// Finds rows among the sample files by the words of an ask: by their names, folders and lines, or by what pictures show.
import type { FindRow } from '#shared/asks/records/find-row.ts';

/** Said beside what is meant. */
const LEFT_OUT = new Set(['the', 'of', 'my', 'a', 'on', 'from', 'with', 'video', 'friends']);
const LEFT_OUT_OF_PICTURES = new Set([
  ...['the', 'of', 'my', 'a', 'an', 'on', 'from', 'with', 'find', 'me', 'at', 'in', 'all', 'sitting', 'area'],
  ...['show', 'where', 'is', 'that', 'this', 'to', 'and', 'i'],
]);

export interface Found {
  row: FindRow;
  /** So many of the words it has. */
  count: number;
}

/** Those with most of the words first. A word may stand inside another one. */
export function find(rows: readonly FindRow[], text: string): Found[] {
  const words = askedWords(text);
  const counted = rows.map((row) => {
    const hay = [row.name, row.folder, row.snippet].join(' ').toLowerCase();
    return { row: { ...row }, count: words.filter((word) => hay.includes(word)).length };
  });
  return counted
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count || (b.row.score ?? 0) - (a.row.score ?? 0));
}

export function askedWords(text: string): string[] {
  return text
    .toLowerCase()
    .split(/\s+/)
    .filter((word) => word.length > 1 && !LEFT_OUT.has(word));
}

/** By whole words, also of what a picture shows: the newest of those that have equally many. */
export function findVisual(rows: readonly FindRow[], text: string): Found[] {
  const words = stems(text);
  const counted = rows.map((row) => {
    const hay = new Set(stems([row.name, row.folder, row.snippet, ...(row.look?.tags ?? [])].join(' ')));
    return { row: { ...row }, count: words.filter((word) => hay.has(word)).length };
  });
  return counted
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count || (b.row.modifiedAt ?? '').localeCompare(a.row.modifiedAt ?? ''));
}

function stems(text: string): string[] {
  return text
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > 1 && !LEFT_OUT_OF_PICTURES.has(word))
    .map((word) => word.replace(/s$/, ''));
}
