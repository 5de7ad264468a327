// Words are looked up without their accents, but a Muller isn't a Müller: among files that are as good, those that spell a name as
// the ask does come first.
import { sentenceVerbs } from '#shared/asks/reader/people/sentence-verbs.ts';
import { fold, foldText } from '#shared/text/fold.ts';
import type { FileIndex } from './file-index.ts';
import type { RowFacts } from './found-row.ts';

/** Where the ask has an accent, it is meant; where it has none, people may only have left it out. */
const ACCENT_MISSING = 0.8;
const ACCENT_ADDED = 0.97;
/** Only what may come first is looked at. */
const MOST_LOOKED_AT = 20;
const LOOKED_AT_CHARS = 20_000;

/** `rows` stand by their score, and do so again. */
export function byNames(index: FileIndex, ask: string, rows: readonly RowFacts[]): RowFacts[] {
  const names = namesIn(ask);
  if (names.length === 0 || rows.length < 2) return [...rows];
  return rows
    .map((row, at) => {
      if (at >= MOST_LOOKED_AT) return row;
      const { id, name, folder } = row.file;
      const factor = spelling(names, `${folder} ${name} ${index.textOf(id, LOOKED_AT_CHARS)}`);
      return { ...row, score: row.score * factor };
    })
    .sort((a, b) => b.score - a.score);
}

/** Whatever is written with a capital, and not only because the ask begins with it. */
function namesIn(ask: string): string[] {
  const text = ask.normalize('NFC');
  const words = text.match(/(?<![\p{L}\p{M}])\p{Lu}[\p{L}\p{M}]+/gu) ?? [];
  const verbs = sentenceVerbs(text);
  return words.filter((word) => !verbs.has(foldText(word))).map((word) => word.toLowerCase());
}

function spelling(names: readonly string[], source: string): number {
  const text = source.normalize('NFC').toLowerCase();
  const plain = fold(text);
  return names.reduce((factor, name) => {
    const plainName = fold(name);
    if (text.includes(name) || !plain.includes(plainName)) return factor;
    return factor * (plainName === name ? ACCENT_ADDED : ACCENT_MISSING);
  }, 1);
}
