// "Everything in the folder Taxes 2025" is all that lies in the folder of that name. What its name says narrows nothing: an older
// paper lies there, too, and a list lies in "Photos".
import { ownLanguageWords } from '#shared/asks/fields/search-words.ts';
import { addresseesOf, greetingsIn } from '#shared/asks/reader/people/addressees.ts';
import { askTokens } from '#shared/asks/time/tokens.ts';
import { LOCALES } from '#shared/asks/words/lexicons.ts';
import { genericStop } from '#shared/asks/words/stop-words.ts';
import type { FoundFile } from '../agent-core.ts';
import type { FileIndex } from './file-index.ts';
import type { FindOptions } from './find-files.ts';
import { ALL_WORDS, FILES, folderSaid, folderWords, isOneThere } from './folder-words.ts';
import { rowOf } from './found-row.ts';
import { indexText } from './index-words.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

/** The ask as it is meant, where a folder is called what it says, and nothing else is said. */
export function withFolder(index: FileIndex, ask: UnderstoodAsk): UnderstoodAsk {
  const { text, times, asked } = ask;
  if (folderSaid(text) === null || isOneThere(text) || asked.constraints.not.length > 0) return ask;
  const said = plain(text);
  const names = index
    .folders()
    .flatMap((path) => path.split('/'))
    .map(plain)
    .filter((name) => name && ` ${said} `.includes(` ${name} `));
  const folder = names.reduce((best, name) => (name.length > best.length ? name : best), '');
  if (!folder) return ask;
  // "From yesterday" is no part of its name, and narrows what lies there.
  const tokens = askTokens(text);
  const timeWords = times.flatMap(({ span }) =>
    tokens.slice(...span).flatMap(({ raw }) => plain(raw).split(' ')),
  );
  if (timeWords.some((word) => !folder.split(' ').includes(word))) return ask;
  const framing = new Set([
    ...folderWords(text),
    ...ownLanguageWords(text),
    ...addresseesOf(text),
    ...greetingsIn(text),
    ...ALL_WORDS,
    ...FILES,
    ...genericStop(LOCALES),
  ]);
  const rest = ` ${said} `.replace(` ${folder} `, ' ').trim().split(' ');
  if (rest.some((word) => word && !framing.has(word))) return ask;
  const { parts: _, ...whole } = ask;
  return { ...whole, folder, shape: 'set', wantsAll: true, breadth: 'many' };
}

/** All files of the folders that are called so, or null where there is none. */
export function findInFolder(
  index: FileIndex,
  folder: string,
  { roots, limit }: FindOptions,
): FoundFile[] | null {
  const places = index.folders(roots).filter((path) => path.split('/').some((name) => plain(name) === folder));
  const measured = index.measured();
  const files = index
    .inFolders(places)
    .filter(({ root }) => roots.includes(root))
    .map((file) => {
      const row = { file, measured: measured.get(file.id)!, score: 1, share: 1, fits: {} };
      return { ...rowOf(index, row, []), p: 1 };
    });
  return files.length > 0 ? files.slice(0, limit) : null;
}

function plain(text: string): string {
  return (indexText(text).match(/[\p{L}\p{N}\p{M}]+/gu) ?? []).join(' ');
}
