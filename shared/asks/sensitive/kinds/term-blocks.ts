// A paper is known by a block in which its title, its labels and its values stand together. Where they are scattered
// over sentences, somebody only writes about such papers.

import type { TermHit } from './terms.ts';

export interface TermBlock {
  /** Distinct terms. */
  titles: number;
  fields: number;
  values: number;
  /** The block reads as running text. */
  prose: boolean;
}

const BLOCK = 1200;
const LEAD = 300;
const NEXT_BLOCK = 200;
const SENTENCE_BREAK_RE = /[.!?。！？](?=\s+["'“(]?\p{Lu}|\s+\p{Ll}{2}|[\p{Script=Han}\p{Script=Hiragana}])/gu;
const LONG_LINE = 20;
const WORDY_LINE = 9;

/** The hits come in the order of the text; `values` are offsets. */
export function bestBlock(text: string, hits: readonly TermHit[], values: readonly number[]): TermBlock[] {
  const blocks: TermBlock[] = [];
  let opened = -BLOCK;
  let [firstValue, pastValues] = [0, 0];
  for (const [first, { at }] of hits.entries()) {
    if (at < opened + NEXT_BLOCK) continue;
    opened = at;
    const end = at + BLOCK;
    const from = Math.max(0, at - LEAD);
    const [titles, fields] = [new Set<string>(), new Set<string>()];
    for (let next = first; next < hits.length && hits[next]!.at < end; next++) {
      const { term, title } = hits[next]!;
      (title ? titles : fields).add(term.replace(/\s+/g, ' '));
    }
    while (firstValue < values.length && values[firstValue]! < from) firstValue++;
    while (pastValues < values.length && values[pastValues]! < end) pastValues++;
    const prose = looksLikeProse(text.slice(from, end));
    blocks.push({ titles: titles.size, fields: fields.size, values: pastValues - firstValue, prose });
  }
  return blocks;
}

export function looksLikeProse(text: string): boolean {
  const lines = text.split('\n').filter((line) => line.trim() !== '');
  let wordy = 0;
  for (const line of lines) {
    const words = line.trim().split(/\s+/).length;
    if (words >= LONG_LINE && [...line.matchAll(SENTENCE_BREAK_RE)].length >= 2) return true;
    if (words >= WORDY_LINE) wordy++;
  }
  return (wordy >= 3 && wordy >= 0.34 * lines.length) || (wordy >= 2 && wordy >= 0.5 * lines.length);
}
