// The words of a clause that nothing here knows: they are taken for words of the files' titles.

import { allMatches } from '#shared/asks/text/all-matches.ts';
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { originalWords } from '../typed-words.ts';
import type { ClauseReader } from './clause-reader.ts';
import { hasFolderLike } from './folders-in.ts';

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
  const [run, ...more] = runsOf(text, language.plain);
  if (!run) return null;
  const [start, end] = [at + run.start, at + run.end];
  const before = text.slice(0, run.start).match(/[a-z']+/g) ?? [];
  const isPlace =
    before.some((word) => language.inside.has(word)) ||
    language.folder.test(text.slice(run.end)) ||
    (language.sources.has(before.at(-1) ?? '') && hasFolderLike(reader.clause.slice(start, end), context));
  return more.length > 0 || run.words > TITLE_MAX || isPlace ? 'open' : typedAt(start, end, reader);
}

export function titlesIn({ at, text }: Segment, reader: ClauseReader): string[] {
  return runsOf(text, reader.language.plain).map(({ start, end }) => typedAt(at + start, at + end, reader));
}

function typedAt(start: number, end: number, { clause, typed, language }: ClauseReader): string {
  const said = clause.slice(start, end).replace(/["“”.]/g, '');
  const words = originalWords(typed, said).replace(/["“”]/g, '');
  // Every sentence begins with a capital letter.
  const isPlain = typed.trimStart().startsWith(words) && englishWord(language.singular(said.split(' ')[0]!));
  return language.singular(isPlain ? words[0]!.toLowerCase() + words.slice(1) : words);
}

/** Words that stand together, and tell something. */
function runsOf(text: string, plain: ReadonlySet<string>): Run[] {
  const runs: Run[] = [];
  for (const { index: start, 0: word } of allMatches(WORD, text)) {
    if (plain.has(word.replace(/[.'-]+$/, ''))) continue;
    const last = runs.at(-1);
    const end = start + word.length;
    if (last && start === last.end + 1) Object.assign(last, { end, words: last.words + 1 });
    else runs.push({ start, end, words: 1 });
  }
  return runs;
}
