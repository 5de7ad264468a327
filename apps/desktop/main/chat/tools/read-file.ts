// Reads the file, or the pages of the folder, that a model names.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { fileKind } from '#shared/files/file-kind.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { wordsOf } from '../../local-api/reading/word-search.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { isReadable, SCAN_MAX_FILES, walk } from './corpus.ts';
import { localRel, namedRel } from './model-paths.ts';
import { htmlToNotation } from './page-notation.ts';
import { MOST_WORDS } from './text-sections.ts';

/**
 * How many pages of a folder go into one answer; further ones are left out without a word.
 */
const FOLDER_PAGES_MAX = 8;

export type ReadAnswer = { label: string; text: string } | { error: string };

/**
 * Tries the path as given, then a bare name that just one file has, and at last answers with names
 * that are close. What the model can put right comes back as `error` text, not as an exception.
 */
export async function readNamedFile(store: LocalStore, given: unknown): Promise<ReadAnswer> {
  const name = String(given ?? '');
  const missing = `(no file "${name.slice(0, 80)}" that you can open)`;
  const named = namedRel(store, name);
  // Null is no path, and empty is the top of the workspace, which isn't read as a file or folder
  // here.
  if (!named) return { error: missing };
  let rel = localRel(store, name);
  let item = rel && (await store.stat(rel).catch(() => null));
  // Only a name without a folder is looked for everywhere. A path with a slash says where the file
  // should be, so a file of that name elsewhere isn't taken for it.
  if (!item && !named.includes('/')) {
    // NFC makes an accented letter equal whether it is stored as one character or as a letter and
    // a mark, which differs between file systems.
    const folded = (text: string) => text.normalize('NFC').toLocaleLowerCase();
    const wanted = folded(named);
    const alike = (await walk(store, '', SCAN_MAX_FILES)).filter(
      (entry) => entry.type === 'file' && folded(entry.name) === wanted,
    );
    // Two files of the same name leave it open which is meant. Neither is read then, and the model
    // gets the closest names to choose from.
    if (alike.length === 1) {
      rel = alike[0]!.rel;
      item = await store.stat(rel);
    }
  }
  if (!rel || !item) {
    const close = await closeNames(store, name);
    const list =
      close.length > 0 ? `\nClosest names (best first):\n${close.map((one) => `- ${one}`).join('\n')}` : '';
    return { error: missing + list };
  }
  if (item.type === 'folder') {
    const text = await pagesText(store, rel);
    return text ? { label: rel, text } : { error: `"${rel}" has no page with text to read.` };
  }
  const kind = fileKind(rel);
  // Asked before the read, so that a PDF or a picture is never loaded as text.
  if (!isReadable(rel)) {
    const isText = ['document', 'PDF', 'spreadsheet', 'presentation'].includes(kind);
    const why = isText ? 'its text cannot be read in Private Mode' : 'its content cannot be read here';
    return { error: `"${rel}" is a ${kind} file; ${why}. Ask the person what you need from it.` };
  }
  try {
    const content = await store.read(rel);
    const text = isHtmlName(rel) ? htmlToNotation(content) : content;
    return text.trim() ? { label: rel, text } : { error: `"${rel}" has no text.` };
  } catch (error) {
    // Only the store's own refusal becomes an answer for the model. Any other failure goes on to
    // the caller.
    if (!(error instanceof LocalPathError)) throw error;
    return { error: `"${rel}" is too large to read here.` };
  }
}

/** Of one page, or of a folder's pages; `front` comes first. */
export async function pagesText(store: LocalStore, rel: string, front?: string): Promise<string> {
  // What is missing, or is neither a folder nor a page, gives no pages and so an empty text.
  // Callers take that as nothing to read.
  const item = await store.stat(rel).catch(() => null);
  const isFolder = item?.type === 'folder';
  const pages = isFolder
    ? (await walk(store, rel, 500))
        .filter(({ type, name }) => type === 'file' && isHtmlName(name))
        .map((one) => one.rel)
    : item && isHtmlName(rel)
      ? [rel]
      : [];
  // Sorted so that the same pages make the cut each time, whatever order the store lists them in.
  pages.sort();
  // `front` must be a whole path as in `pages`, not a bare name. When it isn't among them, the
  // folder's own index.html leads, and without that the sorted order stands.
  const first = [front, `${rel}/index.html`].find((one) => one && pages.includes(one));
  const taken = [...(first ? [first] : []), ...pages.filter((page) => page !== first)].slice(
    0,
    FOLDER_PAGES_MAX,
  );
  const texts = await Promise.all(
    taken.map(async (page) => {
      const text = htmlToNotation(await store.read(page).catch(() => ''));
      // The page's name is put above its text only when several were taken. A page that failed to
      // read has an empty text and gets no name, so the filter below drops it.
      return text && taken.length > 1 ? `── ${page.split('/').at(-1)} ──\n${text}` : text;
    }),
  );
  return texts.filter(Boolean).join('\n\n');
}

/**
 * Only the last part of the path is compared, so a wrong folder does no harm. Gives at most eight,
 * with the most matching words first and equal ones by path.
 */
export async function closeNames(store: LocalStore, loose: string): Promise<string[]> {
  const wanted = wordsOf(loose.split('/').at(-1)!)
    .filter((word) => word.length > 1)
    .slice(0, MOST_WORDS);
  if (wanted.length === 0) return [];
  return (await walk(store, '', SCAN_MAX_FILES))
    .map(({ rel, name, type }) => {
      const own = wordsOf(name);
      // Either word may hold the other, so "reports" finds "report" and the other way round. The
      // score is the number of wanted words that match, not of the places where they do.
      const score = wanted.filter((word) => own.some((one) => one.includes(word) || word.includes(one))).length;
      return { path: type === 'folder' ? `${rel}/` : rel, score };
    })
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.path.localeCompare(b.path))
    .slice(0, 8)
    .map(({ path }) => path);
}
