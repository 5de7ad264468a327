// Every file's name in memory, folded, so that each letter that is typed finds files at once, in the middle of words, too.
import { basename } from 'node:path';
import type { DatabaseSync } from 'node:sqlite';
import type { FilePlace, FindRow } from '#shared/asks/records/find-row.ts';
import { fold } from '#shared/text/fold.ts';
import { isLeftAlone } from '../receiving/what-runs.ts';

interface Named {
  id: number;
  ref: string;
  path: string;
  name: string;
  folder: string;
  kind: string;
  sizeBytes: number;
  mtimeMs: number;
  /** The folder that was added, below which it lies. */
  root: string;
}

interface Folded extends Named {
  foldedName: string;
  /** A program, which people look for less than for a paper. */
  runs: boolean;
  /** Its folder's place among the folded ones. */
  folderAt: number;
}

/** The searched folders, with the drive on which each lies. */
type Roots = Readonly<Record<string, FilePlace>>;

/** How much a word counts where it was found. */
const WHOLE = 4;
const BEGINNING = 3;
const MIDDLE = 2;
const FOLDER = 1;

export class FileNames {
  /** In the order in which the index has met them. */
  #files: Folded[] = [];
  readonly #folders: string[] = [];
  readonly #folderAt = new Map<string, number>();
  #moves = 0;

  /** Takes over what has changed in the index since the last time. */
  follow(index: DatabaseSync): void {
    const moves = Number(index.prepare("SELECT value FROM facts WHERE name = 'moves'").get()!.value);
    if (moves !== this.#moves) this.#files = [];
    this.#moves = moves;
    this.#addNew(index);
    const { count } = index.prepare('SELECT count(*) AS count FROM files').get()!;
    if (count === this.#files.length) return;
    // A changed file has a new number, and none is given twice.
    const ids = new Set(
      index
        .prepare('SELECT id FROM files')
        .all()
        .map(({ id }) => id),
    );
    this.#files = this.#files.filter(({ id }) => ids.has(id));
  }

  /** The best first. Every word has to stand in the name or in a folder's, one of them in the name. */
  find(query: string, roots: Roots, most: number): FindRow[] {
    const words = wordsIn(query);
    if (words.length === 0) return [];
    const whole = folded(query);
    // Many files share a folder: it is looked at once for each word.
    const known = words.map(() => new Uint8Array(this.#folders.length));
    const isInFolder = (word: number, at: number) => {
      known[word]![at] ||= placeOf(words[word]!, this.#folders[at]!) > 0 ? 1 : 2;
      return known[word]![at] === 1;
    };
    const found: { file: Folded; score: number }[] = [];
    for (const file of this.#files) {
      const score = scoreOf(file, words, isInFolder);
      if (score === 0 || !Object.hasOwn(roots, file.root)) continue;
      found.push({ file, score: file.foldedName.startsWith(whole) ? score + 1 : score });
    }
    found.sort(
      (a, b) =>
        b.score - a.score || Number(a.file.runs) - Number(b.file.runs) || b.file.mtimeMs - a.file.mtimeMs,
    );
    const best = words.length * WHOLE + 1;
    return found.slice(0, most).map(({ file, score }) => ({
      ...rowOf(file, roots),
      score: score / best,
      why: [{ k: 'name', terms: words }],
    }));
  }

  newest(roots: Roots, most: number): FindRow[] {
    const files = this.#files.filter(({ root }) => roots[root] && !roots[root].away);
    return files
      .sort((a, b) => b.mtimeMs - a.mtimeMs)
      .slice(0, most)
      .map((file) => rowOf(file, roots));
  }

  #addNew(index: DatabaseSync): void {
    const statement = index.prepare(
      'SELECT id, ref, path, name, folder, kind, sizeBytes, mtimeMs, root FROM files WHERE id > ? ORDER BY id',
    );
    for (const row of statement.iterate(this.#files.at(-1)?.id ?? 0)) {
      const file = row as unknown as Named;
      let folderAt = this.#folderAt.get(file.folder);
      if (folderAt === undefined) {
        folderAt = this.#folders.push(folded(file.folder)) - 1;
        this.#folderAt.set(file.folder, folderAt);
      }
      const own = basename(file.path);
      // A main page is called like its folder. Whoever builds websites looks for "index.html".
      const foldedName = folded(own === file.name ? own : `${file.name} ${own}`);
      this.#files.push({ ...file, foldedName, runs: isLeftAlone(file.name), folderAt });
    }
  }
}

function scoreOf(
  { foldedName, folderAt }: Folded,
  words: readonly string[],
  isInFolder: (word: number, folderAt: number) => boolean,
): number {
  let score = 0;
  let isNamed = false;
  for (let word = 0; word < words.length; word++) {
    const inName = placeOf(words[word]!, foldedName);
    if (inName === 0 && !isInFolder(word, folderAt)) return 0;
    isNamed ||= inName > 0;
    score += inName || FOLDER;
  }
  return isNamed ? score : 0;
}

/** How well the word stands in the text: 0 when it doesn't. A single letter only counts at the beginning of a word. */
function placeOf(word: string, text: string): number {
  let best = 0;
  for (let at = text.indexOf(word); at >= 0; at = text.indexOf(word, at + 1)) {
    if (at > 0 && isInWord(text, at - 1) && isInWord(text, at)) {
      best ||= word.length > 1 ? MIDDLE : 0;
      continue;
    }
    const end = at + word.length;
    if (end === text.length || !isInWord(text, end)) return WHOLE;
    best = BEGINNING;
  }
  return best;
}

function isInWord(text: string, at: number): boolean {
  const code = text.charCodeAt(at);
  if (code < 128) return (code > 96 && code < 123) || (code > 47 && code < 58);
  return /[\p{L}\p{N}\p{M}]/u.test(text[at]!);
}

function rowOf({ ref, name, folder, kind, sizeBytes, mtimeMs, root }: Named, roots: Roots): FindRow {
  return { ...roots[root], ref, name, folder, kind, sizeBytes, modifiedAt: new Date(mtimeMs).toISOString() };
}

function wordsIn(text: string): string[] {
  return [...new Set(folded(text).match(/[\p{L}\p{N}\p{M}]+/gu))];
}

function folded(text: string): string {
  return fold(text.normalize('NFC'));
}
