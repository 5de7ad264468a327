// Ranks the indexed files for an ask: by the words that it names them with, the kind of paper, the format and the time.
import { namePeriods } from '#shared/asks/documents/periods.ts';
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import type { RequestReadingV2 } from '#shared/asks/records/request-reading.ts';
import { fold } from '#shared/text/fold.ts';
import type { FoundFile } from '../agent-core.ts';
import { isChangedThen, isOfTime, periodCheck } from './asked-period.ts';
import type { FileIndex, IndexedFile } from './file-index.ts';
import { placesOf, wordsOf } from './index-words.ts';

export interface FindOptions {
  /** The shared folders in which may be looked. */
  roots: readonly string[];
  limit: number;
}

/** How much a word counts where it was found. */
const WEIGHT = { name: 1, text: 0.7, folder: 0.6 } as const;
/** Below it, a file has too little of what was asked for to be shown. */
const LEAST_SCORE = 0.2;
/** Files that are nearly as good as the best one. */
const NEAR = 0.85;
const SNIPPET_CHARS = 200;
/** Of a large set, most rows are only counted. */
const MOST_EXPLAINED = 100;

interface Word {
  word: string;
  /** Rare words tell more. */
  worth: number;
  /** A part of the paper's name: "rental agreement". */
  ofFamily: boolean;
}

export interface Ranked {
  file: IndexedFile;
  score: number;
  fits: Pick<FoundFile, 'checks'>;
}

export function findFiles(
  index: FileIndex,
  reading: RequestReadingV2,
  { roots, limit }: FindOptions,
): FoundFile[] {
  const { words, scores } = scored(index, reading);
  const looked = Math.max(limit * 2, 200);
  let files: { file: IndexedFile; share: number }[];
  if (words.length > 0) {
    const rootOf = index.rootsOf();
    const best = [...scores]
      .filter(([id]) => roots.includes(rootOf.get(id) ?? ''))
      .sort((a, b) => b[1] - a[1])
      .slice(0, looked);
    const shares = new Map(best);
    files = index.byId(best.map(([id]) => id)).map((file) => ({ file, share: shares.get(file.id)! }));
  } else {
    const kinds = reading.kinds.flatMap((kind) => KINDS_OF[kind] ?? []);
    // Nothing but its format and its time is known of it.
    files = index.newest(roots, kinds, looked).map((file) => ({ file, share: 0.6 }));
  }
  const ranked = files
    .map(({ file, share }) => rank(file, share, reading))
    .filter(({ score }) => score >= LEAST_SCORE)
    .sort((a, b) => b.score - a.score || b.file.mtimeMs - a.file.mtimeMs);
  const rows = withoutCopies(reading.wantsLatest ? newestFirst(ranked) : ranked);
  const texts = words.map(({ word }) => word);
  return rows.slice(0, limit).map((row, at) => ({
    ...rowOf(index, row, at < MOST_EXPLAINED ? texts : []),
    p: reading.shape === 'set' ? row.score : at === 0 ? sureness(rows, reading) : row.score / 2,
  }));
}

/** Each file's share of what the ask names, from 0 to 1. */
function scored(
  index: FileIndex,
  { query, family }: RequestReadingV2,
): { words: Word[]; scores: Map<number, number> } {
  const familyWords = new Set(family ? matchFamilies(query).flatMap(({ text }) => wordsOf(text)) : []);
  const all = index.count();
  const found = wordsOf(query).map((word) => {
    const at = new Map<number, number>();
    for (const where of ['folder', 'text', 'name'] as const) {
      for (const id of index.having(word, where)) at.set(id, Math.max(at.get(id) ?? 0, WEIGHT[where]));
    }
    const worth = Math.log(1 + all / (Math.max(at.size, 1) + 0.5));
    return { word, worth, ofFamily: familyWords.has(word), at };
  });
  if (family && familyWords.size > 0) {
    // The paper may be called so in another language.
    const ofFamily = index.ofFamily(family);
    for (const { at } of found.filter((one) => one.ofFamily)) for (const id of ofFamily) at.set(id, 1);
  }
  const total = found.reduce((sum, { worth }) => sum + worth, 0);
  const scores = new Map<number, number>();
  for (const { worth, at } of found) {
    for (const [id, weight] of at) scores.set(id, (scores.get(id) ?? 0) + (worth * weight) / total);
  }
  return { words: found, scores };
}

/** The formats that an asked kind stands for. */
const KINDS_OF: Readonly<Record<string, readonly string[]>> = {
  image: ['image'],
  screenshot: ['image'],
  video: ['video'],
  audio: ['audio'],
  recording: ['audio', 'video'],
  pdf: ['pdf'],
  doc: ['doc', 'pdf', 'text'],
  sheet: ['sheet'],
  slides: ['slides', 'pdf'],
  text: ['text'],
  code: ['text', 'doc'],
  archive: ['archive'],
  email: ['text'],
};

function rank(file: IndexedFile, share: number, reading: RequestReadingV2): Ranked {
  const { kinds, names, dateRange } = reading;
  let score = share;
  if (names.some((name) => fold(name) === fold(file.name))) score = 1;
  if (kinds.length > 0 && !kinds.some((kind) => KINDS_OF[kind]?.includes(file.kind))) score *= 0.4;
  if (!dateRange) return { file, score, fits: {} };
  const said = file.periods ?? namePeriods(file.name);
  const isThen = isOfTime(said, dateRange);
  if (isThen !== false) {
    if (isThen === null) score *= isChangedThen(file.mtimeMs, dateRange) ? 0.9 : 0.7;
    return { file, score, fits: {} };
  }
  const check = periodCheck(said, dateRange);
  return { file, score: score * 0.45, fits: check ? { checks: [check] } : {} };
}

function newestFirst(rows: readonly Ranked[]): Ranked[] {
  const least = (rows[0]?.score ?? 0) * NEAR;
  const near = rows.filter(({ score }) => score >= least);
  near.sort((a, b) => timeOf(b.file) - timeOf(a.file));
  return [...near, ...rows.slice(near.length)];
}

/** The month that a paper is for says more than the day on which it was saved. */
function timeOf({ periods, mtimeMs }: IndexedFile): number {
  const { month = 12, year } = periods?.periods[0] ?? {};
  const said = year ?? periods?.years[0];
  return said ? Math.min(Date.UTC(said, month, 0), mtimeMs) : mtimeMs;
}

function withoutCopies(rows: readonly Ranked[]): Ranked[] {
  const seen = new Set<string>();
  return rows.filter(({ file: { sha256 } }) => !sha256 || (!seen.has(sha256) && seen.add(sha256)));
}

/** How sure it is that the first row is the file that was asked for. */
function sureness([first, second]: readonly Ranked[], { wantsLatest }: RequestReadingV2): number {
  const { score } = first!;
  if (!second || second.score < score * NEAR) return score;
  const isNewest = wantsLatest && timeOf(first!.file) > timeOf(second.file);
  return isNewest ? score : score / 2;
}

/** With what of the words stands in it. */
export function rowOf(index: FileIndex, { file, score, fits }: Ranked, words: readonly string[]): FoundFile {
  const { ref, name, folder, kind, sizeBytes, mtimeMs, sensitive, reading, sha256, path, family } = file;
  const text = words.length > 0 ? index.textOf(file.id) : '';
  const isIn = (source: string) => words.filter((word) => placesOf([word], source, 1).length > 0);
  const inName = isIn(name);
  const inText = isIn(text);
  const why: WhyEntry[] = [];
  if (inName.length > 0) why.push({ k: 'name', terms: inName });
  if (inText.length > 0) why.push({ k: 'content', terms: inText });
  const snippet = snippetOf(text, inText);
  return {
    ref,
    name,
    folder,
    kind,
    sizeBytes,
    modifiedAt: new Date(mtimeMs).toISOString(),
    score: Math.round(score * 1000) / 1000,
    path,
    sha256,
    why,
    ...(snippet && { snippet }),
    ...(family && { family }),
    ...(sensitive.length > 0 && { sensitive }),
    ...(reading !== 'whole' && { partial: true }),
    ...fits,
  };
}

function snippetOf(text: string, words: readonly string[]): string {
  const [place] = placesOf(words, text, 1);
  if (!place) return '';
  const from = Math.max(0, place[0] - SNIPPET_CHARS / 4);
  const start = from === 0 ? 0 : text.indexOf(' ', from) + 1 || from;
  // Whole characters only.
  const cut = text.slice(Math.min(start, place[0]), place[0] + SNIPPET_CHARS).toWellFormed();
  return cut.replace(/\s+/g, ' ').replaceAll('\ufffd', '').trim().slice(0, SNIPPET_CHARS);
}
