// The person's own folders that a clause names, and those that "everything" stands for.
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';
import { isThing } from '../kinds-in.ts';
import { placeOf } from '../names.ts';
import type { RuleContext } from '../rule-draft.ts';
import { originalWords } from '../typed-words.ts';
import type { ClauseReader } from './clause-reader.ts';
import { covered, placesOf } from './places.ts';

export interface FolderPlace {
  at: number;
  name: string;
  /** "Invoices from Taxes", and not "Taxes" alone. */
  isSource: boolean;
  /** The same for folders that "and" joins. */
  group: number;
}

interface FoldersRead {
  text: string;
  folders: FolderPlace[];
  /** "Projects/Plans": a folder within is meant, and no list knows it. Or several are called so. */
  isOpen: boolean;
}

/** With the text, as long as it was, in which signs stand in place of the folders. */
export function foldersIn(clause: string, reader: ClauseReader): FoldersRead {
  const { context, language } = reader;
  const folders: FolderPlace[] = [];
  let text = clause;
  let isOpen = false;
  for (const { names, folded } of foldersOf(context)) {
    const [name] = names;
    const all = placesOf(text, folded).map((place) => {
      const before = /([a-z]+) (?:(?:my|our|the) )?$/.exec(text.slice(0, place.start))?.[1] ?? '';
      return { ...place, isSource: language.sources.has(before) };
    });
    if (all.length === 0) continue;
    const isPath = (end: number): boolean =>
      /^[/\\]\S/.test(text.slice(end)) && reader.typed.includes(`${name}${text[end]}`);
    // Of "contracts from Contracts", the second one is the folder.
    const placed = all.filter(
      ({ end, isSource }) => isSource || isPath(end) || language.folder.test(text.slice(end)),
    );
    // "Photos of the beach" are no folder.
    const alone = all.filter(({ end }) => !/^ (?:of|about|cua|ve) /.test(text.slice(end)));
    const meant =
      placed.length > 0 || (isLikeWords(folded, reader) && !isKeptWhole(folded, reader)) ? placed : alone;
    for (const { start, end, isSource } of meant) {
      isOpen ||= isPath(end) || names.length > 1;
      folders.push(...names.map((name) => ({ at: start, name, isSource, group: start })));
      text = covered(text, { start, end }, '#');
    }
  }
  return { text, folders: grouped(folders, text, reader), isOpen };
}

/** "Leases" may be a folder, and "leases" are first of all leases. */
function isLikeWords(folded: string, { language, typed }: ClauseReader): boolean {
  const isWord = (word: string): boolean => language.plain.has(word) || englishWord(language.singular(word));
  const isLike = isThing(folded) || folded.split(' ').every(isWord) || folded.search(language.limits) >= 0;
  const said = originalWords(typed, folded);
  // Every sentence begins with a capital letter.
  const isTypedAsName = /^\p{Lu}.*\p{Ll}/u.test(said) && !typed.trimStart().startsWith(said);
  return isLike && !isTypedAsName;
}

/** "Client work never goes out" means the folder, however it is typed; "never send hợp đồng" means all contracts. */
function isKeptWhole(folded: string, { effect }: ClauseReader): boolean {
  return effect !== 'auto' && folded.includes(' ') && !isThing(folded);
}

/** The place is the beginning of a folder's name of several words. */
export function beginsFolder(start: number, reader: ClauseReader): boolean {
  const { clause, context } = reader;
  return foldersOf(context).some(
    ({ folded }) => isKeptWhole(folded, reader) && placeOf(clause, folded, start) === start,
  );
}

/** A folder is called somewhat like this: which one is meant can't be told. */
export function hasFolderLike(words: string, context: RuleContext): boolean {
  return foldersOf(context).some(({ folded }) => placeOf(folded, words) >= 0);
}

/** "In Projects" is the last that the text says. */
export function endsInFolder(text: string, { context, language }: ClauseReader): boolean {
  const said = text.trimEnd();
  return foldersOf(context).some(({ folded }) => {
    const before = said.slice(0, -folded.length).trimEnd();
    return said.endsWith(` ${folded}`) && language.sources.has(before.split(' ').at(-1)!);
  });
}

/** Whoever is to be asked about "clients" means the folder "Clients", too. */
export function foldersCalled(words: string, { context, language }: ClauseReader): string[] {
  const called = fold(words);
  return foldersOf(context).flatMap(({ names, folded }) =>
    !isThing(folded) && language.singular(folded) === called ? names : [],
  );
}

export function sharedFolders({ folders = [], folderPaths }: RuleContext): string[] {
  if (!folderPaths) return [...folders];
  return folderPaths.filter(({ mode }) => mode !== 'never').map(({ name }) => name);
}

interface KnownFolder {
  /** Several where "old/Taxes" and "new/Taxes" are both called "Taxes". */
  names: [string, ...string[]];
  folded: string;
}

let last: { folders: readonly string[] | undefined; known: KnownFolder[] } | undefined;

/** The longest names first. Each clause looks for them anew. */
function foldersOf({ folders = NONE }: RuleContext): KnownFolder[] {
  if (last?.folders !== folders) {
    const byWords = Map.groupBy(
      folders.flatMap((name) => name.split('/').map((_, at, parts) => ({ name, said: parts.slice(at) }))),
      ({ said }) => fold(said.join('/')).trim(),
    );
    const known = [...byWords].flatMap(([folded, found]): KnownFolder[] => {
      const [first, ...others] = found.map(({ name }) => name);
      return folded ? [{ names: [first!, ...others], folded }] : [];
    });
    last = { folders, known: known.sort((a, b) => b.folded.length - a.folded.length) };
  }
  return last.known;
}

const NONE: readonly string[] = [];

function grouped(folders: FolderPlace[], text: string, { language }: ClauseReader): FolderPlace[] {
  folders.sort((a, b) => a.at - b.at);
  folders.forEach((folder, index) => {
    const before = folders[index - 1];
    if (!before || !language.joins.test(text.slice(before.at + before.name.length, folder.at))) return;
    folder.group = before.group;
    folder.isSource ||= before.isSource;
  });
  return folders;
}
