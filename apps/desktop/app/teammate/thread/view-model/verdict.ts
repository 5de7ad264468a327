// How well the offered files fit what was asked for: whether it is found, which one stands out, and what a row lacks.
import { VI_CHAR_RE } from '#shared/asks/request/ask-language.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import { type AskWords, asksPicture, entityWords, namingWords, stem, wordsOf } from './ask-words.ts';
import { FOUND_FLOOR, rowStrength, rowStrengths } from './row-strength.ts';

export type { AskWords } from './ask-words.ts';

export type DockVerdict = 'found' | 'unsure' | 'none';

type Rows = readonly OfferCandidate[];

/** Of two equally strong files, the first is ticked when its score is ahead by so much. */
export const AHEAD_SCORE_GAP = 0.1;
/** With such a score, the first file is kept though it lacks a word of the ask: it may say it in another language. */
export const UNSURE_KEEP_SCORE = 0.8;

/** `forPick`: the choice will be made for the person. */
export function dockVerdict(
  rows: Rows,
  ask?: AskWords,
  { forPick = false }: { forPick?: boolean } = {},
): DockVerdict {
  if (!rows.length) return 'none';
  const kindIsEvidence = namesOnlyKinds(ask);
  if (rowStrengths(rows, kindIsEvidence).some((strength) => strength >= FOUND_FLOOR)) return 'found';
  const cover = ask ? askCover(rows, ask, kindIsEvidence) : 'none';
  if (cover === 'all') return forPick ? 'unsure' : 'found';
  const lacksName = ask !== undefined && absentNamingWord(rows, ask);
  if (!rows.some(hasReason)) return lacksName ? 'none' : 'found';
  if (cover === 'most') return 'unsure';
  return rows.some(meaningOnly) && !lacksName ? 'unsure' : 'none';
}

/** How many of the words that name what is wanted stand in one and the same file. */
export function askCover(rows: Rows, { query }: AskWords, kindIsEvidence = false): 'all' | 'most' | 'none' {
  const naming = stemsOf(query);
  if (!naming.size) return 'none';
  const entities = entityWords(query);
  let cover: 'most' | 'none' = 'none';
  for (const row of rows) {
    const own = ownWords(row);
    const held = [...naming].filter((word) => own.has(word)).length;
    if (!held || entities.some((word) => !own.has(word))) continue;
    if (held === naming.size && rowStrength(row, undefined, kindIsEvidence) >= FOUND_FLOOR) return 'all';
    if (held > 1 && held > naming.size / 2) cover = 'most';
  }
  return cover;
}

/** The stems of all that is known of a row: why it was found, what it is called, and where it lies. */
export function rowWords(row: OfferCandidate): Set<string> {
  return new Set([...ownWords(row), ...wordsOf(row.folder ?? '')]);
}

/** The files have nothing of what the ask names. */
export function absentNamingWord(rows: Rows, { query, lang }: AskWords): boolean {
  if (/^vi/i.test(lang) || VI_CHAR_RE.test(query.toLowerCase())) return false;
  if ((rows[0]?.score ?? 0) >= UNSURE_KEEP_SCORE) return false;
  const naming = stemsOf(query);
  if (!naming.size) return false;
  const found = new Set(rows.flatMap((row) => [...rowWords(row)]));
  return ![...naming].some((word) => found.has(word)) || entityWords(query).some((word) => !found.has(word));
}

/** The files that a dock lists. */
export function dockRows({ candidates }: OfferPlaintext): Rows {
  return candidates;
}

/** Of a computer that is still reading its files: what it hasn't found may yet turn up. */
export function readingList({ held }: OfferPlaintext): boolean {
  return held === 'reading';
}

/** Those worth showing where nothing fits well. */
export function closestRows(rows: Rows, ask?: AskWords): Rows {
  if (!rows.some(hasReason)) return rows;
  const strengths = rowStrengths(rows);
  const wantsPicture = ask !== undefined && asksPicture(ask);
  return rows.filter(({ kind, sensitive }, at) => {
    const strength = Math.max(strengths[at]!, wantsPicture && kind === 'image' ? 1 : 0);
    return strength >= FOUND_FLOOR || (strength > 0 && !sensitive?.length);
  });
}

/** The words of the ask, as typed, that this row lacks and another one has. */
export function missingWords(row: OfferCandidate, rows: Rows, ask?: AskWords): string[] {
  if (!ask?.query) return [];
  const own = rowWords(row);
  // What this row lacks and one of them has, another one has.
  const all = wordsOfAll(rows);
  const missing = new Map<string, string>();
  for (const piece of ask.query.match(/[\p{L}\p{M}\p{N}-]+/gu) ?? []) {
    const [word, ...more] = piece.split('-').filter(Boolean);
    if (!word || more.length || !namingWords(word).length) continue;
    const known = stem(word);
    if (!own.has(known) && all.has(known) && !missing.has(known)) missing.set(known, word);
  }
  return [...missing.values()];
}

/** Each row of a long list is told what it lacks. */
const wordsByList = new WeakMap<Rows, ReadonlySet<string>>();

function wordsOfAll(rows: Rows): ReadonlySet<string> {
  const known = wordsByList.get(rows) ?? new Set(rows.flatMap((row) => [...rowWords(row)]));
  wordsByList.set(rows, known);
  return known;
}

/** The ref of the one file that is ticked when a dock opens, where one stands out. */
export function initialTicks(rows: Rows): string[] {
  const [first, second] = rows;
  if (!first || dockVerdict(rows) !== 'found') return [];
  const [strength = 0, next = 0] = rowStrengths(rows);
  if (strength < FOUND_FLOOR && hasReason(first)) return [];
  const lead = (first.score ?? 0) - (second?.score ?? 0);
  const isAhead = strength > next || (strength === next && lead >= AHEAD_SCORE_GAP - 1e-9);
  return !second || isAhead ? [first.ref] : [];
}

function namesOnlyKinds(ask: AskWords | undefined): boolean {
  return ask !== undefined && !namingWords(ask.query).length;
}

function stemsOf(query: string): Set<string> {
  return new Set(namingWords(query).map(stem));
}

/** What the file itself says, wherever it lies. */
function ownWords({ name, why = [] }: OfferCandidate): Set<string> {
  const found = why.flatMap(({ k, terms = [], labels = [] }) => {
    if (k === 'shows') return labels;
    return k === 'name' || k === 'content' || k === 'image-text' ? terms : [];
  });
  return new Set([name, ...found].flatMap((text) => [...wordsOf(text)]));
}

function hasReason({ why }: OfferCandidate): boolean {
  return Boolean(why?.length);
}

/** What it says means what was asked for, in whatever words. */
function meaningOnly({ why = [] }: OfferCandidate): boolean {
  return why.some(({ k, terms = [] }) => k === 'content' && !terms.some(Boolean));
}
