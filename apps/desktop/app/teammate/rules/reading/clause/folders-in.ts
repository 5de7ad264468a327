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
  for (const { name, folded } of foldersOf(reader.context)) {
    const at = placeOf(text, folded);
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
  return foldersOf(context).some(({ folded }) => placeOf(folded, words) >= 0);
}

export function sharedFolders({ folders = [], folderPaths }: RuleContext): string[] {
  if (!folderPaths) return [...folders];
  return folderPaths.filter(({ mode }) => mode !== 'never').map(({ name }) => name);
}

interface KnownFolder {
  name: string;
  folded: string;
}

let last: { folders: readonly string[] | undefined; known: KnownFolder[] } | undefined;

/** The longest names first. Each clause looks for them anew. */
function foldersOf({ folders = NONE }: RuleContext): KnownFolder[] {
  if (last?.folders !== folders) {
    const known = folders.map((name) => ({ name, folded: fold(name).trim() })).filter(({ folded }) => folded);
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
