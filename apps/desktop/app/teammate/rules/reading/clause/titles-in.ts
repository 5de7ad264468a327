// The words of a clause that nothing here knows: they are taken for words of the files' titles.

import { allMatches } from '#shared/asks/text/all-matches.ts';
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { originalWords } from '../typed-words.ts';
import type { ClauseReader } from './clause-reader.ts';
import { hasFolderLike } from './folders-in.ts';
import { wordAfter, wordBefore } from './places.ts';

/** Stands in place of the letters of what is one name, whatever its words mean. */
export const SOLID = '^';

const WORD = /[\p{L}\p{N}^][\p{L}\p{N}^'.-]*/gu;
const TITLE_MAX = 4;

export interface Segment {
  /** Where it begins in the clause. */
  at: number;
  text: string;
}

interface Run {
  start: number;
  end: number;
  words: number;
}

/** Of several words that stand apart from each other, or that name a place, nobody knows what they mean: "open". */
export function titleIn({ at, text }: Segment, reader: ClauseReader): string | 'open' | null {
  const { language, context } = reader;
  // "Business cards" are fewer than all cards.
  const [run, ...more] = runsOf(text, (word) => language.plain.has(word) && !language.narrowsGiven.has(word));
  if (!run) return null;
  const [start, end] = [at + run.start, at + run.end];
  const before = text.slice(0, run.start).match(/[a-z']+/g) ?? [];
  const isPlace =
    before.some((word) => language.inside.has(word)) ||
    language.folder.test(text.slice(run.end)) ||
    (language.sources.has(before.at(-1) ?? '') && hasFolderLike(reader.clause.slice(start, end), context));
  return more.length > 0 || run.words > TITLE_MAX || isPlace ? 'open' : typedAt(start, end, reader);
}

/** Of a clause that keeps files back. */
export function titlesIn({ at, text }: Segment, reader: ClauseReader): string[] {
  const all = reader.language.everything.exec(text);
  const runs = runsOf(text, (word) => reader.language.plain.has(word)).filter(
    (run) => !all || narrows(run, text, all.index + all[0].length, reader) || isQuoted(at + run.start, reader),
  );
  return runs.map(({ start, end }) => typedAt(at + start, at + end, reader));
}

/** "Everything confidential" and "everything about Falcon" are less than "everything that leaves my desk". */
function narrows({ start, end }: Run, text: string, allEnd: number, { language }: ClauseReader): boolean {
  const isRightBehind = text.slice(0, start).trimEnd().length === allEnd;
  if (isRightBehind) return !language.wants.has(wordAfter(text, end));
  const leadOf = (place: number): string => {
    const word = wordBefore(text, place);
    return language.articles.has(word) ? leadOf(text.lastIndexOf(word, place - 1)) : word;
  };
  return language.tells.has(leadOf(start));
}

function isQuoted(place: number, { clause }: ClauseReader): boolean {
  return /["“]/.test(clause[place] ?? '');
}

function typedAt(start: number, end: number, { clause, typed, language }: ClauseReader): string {
  const said = clause.slice(start, end).replace(/["“”.]/g, '');
  const words = originalWords(typed, said).replace(/["“”]/g, '');
  // Every sentence begins with a capital letter.
  const isPlain = typed.trimStart().startsWith(words) && englishWord(language.singular(said.split(' ')[0]!));
  return language.singular(isPlain ? words[0]!.toLowerCase() + words.slice(1) : words);
}

/** Words that stand together, and tell something. */
function runsOf(text: string, isPlain: (word: string) => boolean): Run[] {
  const runs: Run[] = [];
  for (const { index: start, 0: word } of allMatches(WORD, text)) {
    if (isPlain(word.replace(/[.'-]+$/, ''))) continue;
    const last = runs.at(-1);
    const end = start + word.length;
    if (last && start === last.end + 1) Object.assign(last, { end, words: last.words + 1 });
    else runs.push({ start, end, words: 1 });
  }
  return runs;
}
