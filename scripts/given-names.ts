// Writes the given names of some seventy languages, by which papers about people are known. They come with a package that is there for its lists alone:
// so they are written anew whenever packages are installed, and the repository has none.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { allLocales } from '@faker-js/faker';
import { ENGLISH } from '../shared/asks/data/english.ts';
import { fold } from '../shared/text/fold.ts';
import { ROOT } from './folders.ts';
import { OTHER_LOCALES, textsOf } from './translations.ts';

const FILE = join(ROOT, 'shared/asks/data/given-names.json');

/** Sorted, and as folded texts have them. */
export function givenNames(): string[] {
  const said = saidWords();
  const names = Object.values(allLocales).flatMap(({ person }) =>
    Object.values(person?.first_name ?? {}).flat(),
  );
  const parts = names.flatMap((name) => name?.split(/[ -]/) ?? []);
  // Other scripts have no capitals, which tell a name from a word.
  const written = parts.filter((part) => /^\p{Lu}\p{Ll}+$/u.test(part)).map(fold);
  return [...new Set(written)].filter((name) => !said.has(name)).sort();
}

/** Words that the program itself says to people in one language or another: "Will" and "Grace" are hardly ever somebody. */
function saidWords(): Set<string> {
  const texts = OTHER_LOCALES.flatMap((code) => Object.values(textsOf(code)));
  const small = new Set(
    texts.flatMap((text) => text.split(/[^\p{L}]+/u)).filter((word) => /^\p{Ll}/u.test(word)),
  );
  return new Set([...ENGLISH.split(' '), ...[...small].map(fold)]);
}

if (import.meta.main) writeFileSync(FILE, JSON.stringify(givenNames()));
