// Finds what an ask wants among sample files, by the same reading of the ask as everywhere: what it names, of which kind, and
// from when.
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import { cutPlural } from '#shared/asks/reader/kinds/plurals.ts';
import type { WhyEntry } from '#shared/asks/records/find-row.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import type { OfferCandidate, TextRange } from '#shared/teammate/records/offers.ts';
import { fold } from '#shared/text/fold.ts';
import { marks } from '../samples/marks.ts';
import { kindOf } from './make-world.ts';
import type { LibraryFile } from './world.ts';

export interface FoundSample {
  file: LibraryFile;
  /** From 0 to 1. */
  score: number;
  why: WhyEntry[];
  snippet: string;
  hl: NonNullable<OfferCandidate['hl']>;
}

/** Up to it, a file has too little of what was asked for. */
const LEAST_SCORE = 0.45;
/** Files that are nearly as good as the best one. */
const NEAR = 0.8;
const SNIPPET_MAX = 160;
const DAY_MS = 24 * 3600_000;
const IN_NAME = 1;
const IN_FOLDER = 0.75;
const IN_TEXT = 0.7;
/** What a paper is stands in its first lines: a letter about a lease is none. */
const TITLE_LINES = 3;
const BY_TITLE = 0.1;
/** Of another time or kind than was asked for. */
const OTHER_TIME = 0.45;
const OTHER_KIND = 0.6;
/** People write "wifi". */
const WORD = /wi-fi|[\p{L}\p{N}\p{M}]+/giu;

/** The best first; `now` is when it was asked. */
export function findInLibrary(text: string, files: readonly LibraryFile[], now: number): FoundSample[] {
  const reading = parseRequestV2(text, { now: new Date(now) });
  const { query, names, kinds, years, dateRange, wantsLatest } = reading;
  const words = wordsOf([query, ...names].join(' '));
  const named = matchFamilies(text);
  const families = new Set(named.map(({ family }) => family));
  const titled = [...words];
  if (families.has('contract')) {
    // The one with a landlord is a lease.
    families.add('lease');
    titled.push('lease', 'agreement');
  }
  const ofFamily = wordsOf(named.map((one) => one.text).join(' '));
  const telling = words.filter((word) => !ofFamily.includes(word));
  if (words.length === 0 && families.size === 0) return [];
  const isThen = (file: LibraryFile): boolean => {
    const day = new Date(now - file.days * DAY_MS).toISOString().slice(0, 10);
    if (dateRange && dateRange.from <= day && day <= dateRange.to) return true;
    // A bill for last year comes in this one.
    if (years.length > 0) return years.some((year) => `${file.name} ${file.text}`.includes(String(year)));
    return !dateRange;
  };
  const found = files
    .map((file) => {
      const seen = lookedAt(file);
      const isFamily = seen.families.some((family) => families.has(family));
      const inName = words.filter((word) => seen.name.has(word));
      const inFolder = words.filter((word) => !seen.name.has(word) && seen.folder.has(word));
      const inText = words.filter((word) => !seen.name.has(word) && seen.text.has(word));
      const placed = inName.length * IN_NAME + inFolder.length * IN_FOLDER;
      const read = inText.filter((word) => !inFolder.includes(word)).length * IN_TEXT;
      const share = words.length ? (placed + read) / words.length : Number(isFamily);
      const told = telling.filter(
        (word) => seen.name.has(word) || seen.folder.has(word) || seen.text.has(word),
      );
      const toldShare = telling.length ? told.length / telling.length : 1;
      const least = isFamily ? IN_FOLDER * (0.7 + 0.3 * toldShare) : 0;
      const isIt = Math.max(share, least) * (1 - BY_TITLE) + BY_TITLE * titleShare(seen, titled);
      const isKind = kinds.length === 0 || kinds.includes(kindOf(file.name));
      const score = isIt * (isThen(file) ? 1 : OTHER_TIME) * (isKind ? 1 : OTHER_KIND);
      return { file, score, inName, inText };
    })
    .filter(({ score }) => score > LEAST_SCORE)
    .sort((a, b) => b.score - a.score || a.file.days - b.file.days);
  const best = found[0]?.score ?? 0;
  if (wantsLatest) {
    const near = found.filter(({ score }) => score >= best * NEAR).sort((a, b) => a.file.days - b.file.days);
    return [...near, ...found.filter((one) => !near.includes(one))].map(shown);
  }
  return found.map(shown);
}

function shown({ file, score, inName, inText }: Ranked): FoundSample {
  const said = saidIn(file.text, [...inText, ...inName]);
  const named = forms(file.name, inName);
  const why: WhyEntry[] = [];
  if (named.length > 0) why.push({ k: 'name', terms: named });
  if (inText.length > 0) why.push({ k: 'content', terms: forms(file.text, inText) });
  // Its kind alone was asked for.
  if (why.length === 0) why.push({ k: 'name', terms: [file.name.replace(/\.\w+$/, '')] });
  const hl = { name: marks(file.name, named) as TextRange[], snippet: said.marks };
  return { file, score: Math.round(score * 100) / 100, why, snippet: said.line, hl };
}

interface Ranked {
  file: LibraryFile;
  score: number;
  inName: string[];
  inText: string[];
}

/** The line that says most of it. */
function saidIn(text: string, words: readonly string[]): { line: string; marks: TextRange[] } {
  const lines = text.split(/\n+|(?<=[.!?])\s+/).map((line) => line.trim());
  const counts = lines.map((line) => {
    const own = new Set(wordsOf(line));
    return words.filter((word) => own.has(word)).length;
  });
  const most = Math.max(0, ...counts);
  const at = most > 0 ? counts.indexOf(most) : lines.findIndex((line) => line.length > 40);
  const line = (lines[at] ?? lines[0] ?? '').slice(0, SNIPPET_MAX);
  return { line, marks: marks(line, forms(line, words)) as TextRange[] };
}

/** As they stand in the text: "Leases" for "lease". */
function forms(text: string, words: readonly string[]): string[] {
  const all = text.match(WORD) ?? [];
  return [...new Set(all.filter((word) => words.includes(plain(word))))].slice(0, 6);
}

function wordsOf(text: string): string[] {
  return [...new Set((text.match(WORD) ?? []).map(plain))];
}

function plain(word: string): string {
  return cutPlural(fold(word).replace('-', ''));
}

interface Seen {
  name: Set<string>;
  folder: Set<string>;
  titles: string[][];
  text: Set<string>;
  families: string[];
}

/** How much of a title is what was asked for. */
function titleShare({ titles }: Seen, words: readonly string[]): number {
  return Math.max(
    0,
    ...titles.map((title) => title.filter((word) => words.includes(word)).length / title.length),
  );
}

const SEEN = new WeakMap<LibraryFile, Seen>();

function lookedAt(file: LibraryFile): Seen {
  let seen = SEEN.get(file);
  if (!seen) {
    const name = wordsOf(file.name.replace(/\.\w+$/, ''));
    const titles = file.text.split('\n').filter(Boolean).slice(0, TITLE_LINES).map(wordsOf);
    const text = wordsOf([file.text, ...Object.values(file.facts)].join(' '));
    const families = matchFamilies(file.name).map(({ family }) => family);
    SEEN.set(
      file,
      (seen = {
        name: new Set(name),
        folder: new Set(wordsOf(file.folder)),
        titles,
        text: new Set(text),
        families,
      }),
    );
  }
  return seen;
}
