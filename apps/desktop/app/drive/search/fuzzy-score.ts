// Ranks items by a few typed letters: whole names first, then beginnings, beginnings of words, and letters in order.

import { searchedLetters } from '#shared/text/searched-name.ts';
import { firstWhere } from '#shared/values/first-where.ts';
import type { SearchableItem } from './searchable-items.ts';

export interface FuzzyMatch {
  score: number;
  /** Where the matched characters stand in the text. */
  indices: number[];
}

export interface RankedItem extends SearchableItem {
  /** By its name or folders, merely by letters that stand in them in this order, or by the words inside the file. */
  foundBy: 'name' | 'letters' | 'words';
  score: number;
  /** In the label; empty when only the text around it matched. */
  matchIndices: number[];
  /** Of a page that the service found by its words: those words in their sentence. */
  snippet?: string | null;
}

const WORD_BOUNDARY = /[\s/\-_.]/;
const FILE_BONUS = 40;
const LABELS = new Intl.Collator();

export function fuzzyScore(query: string, text: string): FuzzyMatch | null {
  return scoreFolded(searchedLetters(query), searchedLetters(text));
}

function scoreFolded(wanted: string, searched: string): FuzzyMatch | null {
  if (!wanted) return { score: 0, indices: [] };
  const at = searched.indexOf(wanted);
  if (at === -1) return lettersInOrder(wanted, searched);
  const indices = Array.from({ length: wanted.length }, (_, place) => at + place);
  if (searched === wanted) return { score: 1000, indices };
  if (at === 0) return { score: 900 - searched.length, indices };
  const base = WORD_BOUNDARY.test(searched[at - 1]!) ? 700 : 550;
  return { score: base - searched.length - at, indices };
}

/** The best items, best first. */
export function rankItems(items: readonly SearchableItem[], query: string, limit = 50): RankedItem[] {
  const wanted = searchedLetters(query.trim().replace(/\s+[-–—]\s+|\s+/g, ' '));
  if (!wanted) return [];
  const best: Candidate[] = [];
  for (const item of items) {
    const { label, haystack } = item;
    // Folding the names of a large workspace anew for each letter that is typed would take longer than all the rest.
    const inLabel = scoreFolded(wanted, haystack.slice(0, label.length));
    const match = inLabel ?? scoreFolded(wanted, haystack);
    if (!match) continue;
    const score = match.score + (item.type === 'file' ? FILE_BONUS : 0) - 2 * item.depth;
    keepBest(best, { item, score, matchIndices: inLabel?.indices ?? [] }, limit);
  }
  const words = wanted.split(/\s+/);
  return best.map(({ item, score, matchIndices }) => {
    // "harbour report" names "Harbour annual report".
    const hasWords = words.every((word) => item.haystack.includes(word));
    return { ...item, foundBy: hasWords ? 'name' : 'letters', score, matchIndices };
  });
}

interface Candidate {
  item: SearchableItem;
  score: number;
  matchIndices: number[];
}

/** Puts a candidate in its place. A large workspace has thousands that are never shown: they are not sorted. */
function keepBest(best: Candidate[], candidate: Candidate, limit: number): void {
  const isBetter = (other: Candidate): boolean =>
    candidate.score === other.score
      ? LABELS.compare(candidate.item.label, other.item.label) < 0
      : candidate.score > other.score;
  if (best.length >= limit && !(best.length > 0 && isBetter(best.at(-1)!))) return;
  best.splice(firstWhere(best, isBetter), 0, candidate);
  if (best.length > limit) best.pop();
}

/** Letters that follow each other, and those that begin a word, count more. */
function lettersInOrder(wanted: string, searched: string): FuzzyMatch | null {
  const indices: number[] = [];
  let score = 200;
  let run = 0;
  let last = -1;
  for (let place = 0; place < wanted.length; place++) {
    const at = searched.indexOf(wanted[place]!, last + 1);
    if (at === -1) return null;
    run = place > 0 && at === last + 1 ? run + 1 : 0;
    if (run > 0) score += 5 + 3 * run;
    if (at === 0 || WORD_BOUNDARY.test(searched[at - 1]!)) score += 10;
    indices.push(at);
    last = at;
  }
  return { score: score - searched.length / 2, indices };
}
