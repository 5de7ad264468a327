// Meets every file of a shared folder. Hidden files and links are passed over, and so are folders that have a rule of their
// own, and the code that others wrote and a program fetched.
import { type Dirent, readdirSync, statSync } from 'node:fs';
import { basename, dirname, extname, join, relative, sep } from 'node:path';
import { KIND_WORDS } from '#shared/asks/request/kind-tables.ts';
import { isMainPageName } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import type { MetFile } from './file-index.ts';

/** In a system folder of Windows, such names hide by an attribute that can't be read here. */
const HIDDEN = /^(?:\.|~\$|desktop\.ini$|thumbs\.db$|ehthumbs\.db$|\$recycle\.bin$)/i;

const FETCHED = 'node_modules';
/** Browsers give the file its own name once it has come whole. */
const HALF_DOWNLOADED = /\.(?:crdownload|part)$/i;

export interface Walk {
  root: string;
  /** What the folder is called where files are shown. */
  name: string;
  /** All folders that have a rule. */
  others: ReadonlySet<string>;
  /** Each folder that was entered, itself among them, with the names of the folders in it. */
  enter(folder: string, inside: readonly string[]): void;
  /** Where to begin, below the root. */
  from?: string;
  /** These aren't entered. */
  isKnown?(folder: string): boolean;
}

/** What a folder below the root is called where files are shown. */
export function shownFolder({ root, name }: Pick<Walk, 'root' | 'name'>, folder: string): string {
  const below = relative(root, folder);
  return below ? `${name}/${below.replaceAll(sep, '/')}` : name;
}

/** What a file is called where files are shown: a folder's main page like the folder, as everywhere in the program. */
export function shownName(path: string): string {
  const name = basename(path);
  const folder = basename(dirname(path));
  return folder && isMainPageName(name) ? folder + extname(name) : name;
}

/** Fails when the folder itself can't be read. What can't be read in it is passed over. */
export function* walkFolder(walk: Walk): Generator<MetFile> {
  const { root, others, enter, isKnown, from = root } = walk;
  const left: [path: string, shown: string][] = [[from, shownFolder(walk, from)]];
  for (let next = left.pop(); next; next = left.pop()) {
    const [folder, shown] = next;
    let entries: Dirent[];
    try {
      entries = readdirSync(folder, { withFileTypes: true });
    } catch (error) {
      if (folder === from) throw error;
      continue;
    }
    enter(
      folder,
      entries.filter((entry) => entry.isDirectory()).map((entry) => entry.name),
    );
    for (const entry of entries) {
      if (HIDDEN.test(entry.name) || HALF_DOWNLOADED.test(entry.name)) continue;
      const path = folder.endsWith(sep) ? folder + entry.name : join(folder, entry.name);
      if (entry.isDirectory()) {
        if (entry.name !== FETCHED && !others.has(path) && !isKnown?.(path))
          left.push([path, `${shown}/${entry.name}`]);
      } else if (entry.isFile()) {
        const facts = statSync(path, { throwIfNoEntry: false });
        if (!facts) continue;
        const about = { path, root, name: shownName(path), folder: shown, kind: kindOfName(entry.name) };
        yield { ...about, sizeBytes: facts.size, mtimeMs: facts.mtimeMs };
      }
    }
  }
}

const KINDS = new Map([
  ...Object.entries(KIND_WORDS).flatMap(([kind, { ext }]) =>
    ext.map((extension) => [extension, kind] as const),
  ),
  // In an ask, these are ordinary words.
  ...([
    ['key', 'slides'],
    ['pages', 'doc'],
    ['numbers', 'sheet'],
  ] as const),
]);

/** "image", "video", "audio", "pdf", "doc", "sheet", "slides", "text", "archive" or "file". */
export function kindOfName(name: string): string {
  const extension = extensionOf(name);
  if (extension === 'html' || extension === 'htm') return 'doc';
  const kind = KINDS.get(extension) ?? 'file';
  return kind === 'code' || kind === 'email' ? 'text' : kind;
}
