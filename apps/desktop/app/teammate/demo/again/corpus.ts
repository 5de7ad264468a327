// The sample files as a search weighs them: by the words of their names, and, where the computer knows meanings, by what they say.
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import { fold } from '#shared/text/fold.ts';
import { kindOf } from '../world/make-world.ts';
import type { LibraryFile } from '../world/world.ts';

/** From a word to its weight. */
export type Weights = ReadonlyMap<string, number>;

export interface WeighedFile {
  ref: string;
  name: string;
  folder: string;
  kind: string;
  sensitive: readonly SensitiveLabel[];
  /** The words of its meaning. */
  mean: Weights;
  /** The words by which it is filed. */
  kw: Weights;
}

const IN_NAME = 1;
const IN_FOLDER = 0.6;
const IN_TEXT = 0.5;
/** Shorter words of a text say little of what it is about. */
const TELLING_LETTERS = 5;

export function corpusOf(files: readonly LibraryFile[]): WeighedFile[] {
  return files.map(({ ref, name, folder, text, sensitive = [] }) => {
    const named = weigh(name.replace(/\.\w+$/, ''), IN_NAME);
    const kw = new Map([...weigh(folder.split('/').slice(1).join(' '), IN_FOLDER), ...named]);
    const said = [...weigh(text, IN_TEXT)].filter(([word]) => word.length >= TELLING_LETTERS);
    return { ref, name, folder, kind: kindOf(name), sensitive, kw, mean: new Map([...said, ...kw]) };
  });
}

function weigh(text: string, weight: number): [string, number][] {
  return wordsOf(text).map((word) => [word, weight]);
}

/** In lower case, those of one character aside. */
export function wordsOf(text: string): string[] {
  return fold(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > 1);
}

/** 0 for a file that none of the words fits. Each further match adds a little, so their order counts. */
export function score(weights: Weights, words: readonly string[]): number {
  let sum = 0;
  for (const word of words) {
    for (const [own, weight] of weights) {
      if (word.startsWith(own) || own.startsWith(word)) sum = Math.max(sum, weight) + sum / 10;
    }
  }
  return sum;
}
