// The person's own folders that a clause names, and those that "everything" stands for.
import { fold } from '#shared/text/fold.ts';
import { isThing } from '../kinds-in.ts';
import { placeOf } from '../names.ts';
import type { RuleContext } from '../rule-draft.ts';
import { typedAsName } from '../typed-words.ts';
import type { ClauseReader } from './clause-reader.ts';
import { covered } from './places.ts';

export interface FolderPlace {
  at: number;
  name: string;
  /** "Invoices from Taxes", and not "Taxes" alone. */
  isSource: boolean;
  /** The same for folders that "and" joins. */
  group: number;
}

/** With the text, as long as it was, in which signs stand in place of the folders. */
export function foldersIn(clause: string, reader: ClauseReader): { text: string; folders: FolderPlace[] } {
  const { language, typed } = reader;
  const folders: FolderPlace[] = [];
  let text = clause;
  for (const name of [...namesOf(reader.context)].sort((a, b) => b.length - a.length)) {
    const folded = fold(name).trim();
    const at = folded === '' ? -1 : placeOf(text, folded);
    if (at < 0) continue;
    const before = /([a-z]+) (?:(?:my|our|the) )?$/.exec(text.slice(0, at))?.[1] ?? '';
    const isSource = language.sources.has(before);
    const isPlaced = isSource || language.folder.test(text.slice(at + folded.length));
    // "Invoices" may be a folder, and are first of all invoices.
    const isWord = isThing(folded) || language.plain.has(folded) || folded.search(language.limits) >= 0;
    if (isWord && !isPlaced && !typedAsName(typed, folded)) continue;
    folders.push({ at, name, isSource, group: at });
    text = covered(text, { start: at, end: at + folded.length }, '#');
  }
  return { text, folders: grouped(folders, text, reader) };
}

/** A folder is called somewhat like this: which one is meant can't be told. */
export function hasFolderLike(words: string, context: RuleContext): boolean {
  return namesOf(context).some((name) => placeOf(fold(name), words) >= 0);
}

export function sharedFolders(context: RuleContext): string[] {
  const { folderPaths } = context;
  return folderPaths
    ? folderPaths.filter(({ mode }) => mode !== 'never').map(({ name }) => name)
    : namesOf(context);
}

function namesOf({ folders = [] }: RuleContext): string[] {
  return [...folders];
}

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
