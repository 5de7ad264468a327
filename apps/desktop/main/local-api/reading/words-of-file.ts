// What the search reads of a file: the text of a page, of notes, and of documents that other programs write. Those take long
// to read: a thread of its own does that, and what was in one is kept until the file changes.
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import { type AskedThread, startThread } from '../../threads/asked-thread.ts';
import type { ItemBelow } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { BOOK_CHARS, pageText, withLetters, withWholeWords } from './page-text.ts';
import type { WordsTasks } from './words-thread.ts';

const NOTES = new Set(['txt', 'md', 'markdown']);
const OFFICE = new Set(['docx', 'odt', 'rtf']);
/** Larger ones are mostly pictures, and take long to read. A page with its pictures in it is found all the same. */
const LARGEST_BYTES = 20 * 2 ** 20;
/** As many as a search reads. */
const MOST_KEPT = 2000;

export function hasWords(rel: string): boolean {
  const extension = extensionOf(leafOf(rel));
  return isHtmlName(rel) || NOTES.has(extension) || OFFICE.has(extension);
}

/** Empty for a file that can't be read. A document of another program is waited for until `late`, and read to its end all the same. */
export async function wordsOfFile(store: LocalStore, item: ItemBelow, late: Promise<string>): Promise<string> {
  const { rel, size } = item;
  if (size > LARGEST_BYTES && !isHtmlName(rel)) return '';
  try {
    if (OFFICE.has(extensionOf(leafOf(rel)))) return await Promise.race([officeWords(store, item), late]);
    const text = await store.read(rel);
    return isHtmlName(rel)
      ? pageText(withWholeWords(withLetters(withoutPictures(text))), BOOK_CHARS)
      : text.slice(0, BOOK_CHARS);
  } catch {
    return '';
  }
}

const PICTURE = ';base64,';
/** Shorter ones are no pictures, or cost nothing. */
const SHORTEST_PICTURE = 1000;

/** Nearly all of a large page are its pictures: each further look at them would hold up whoever is writing. */
function withoutPictures(html: string): string {
  const [before = '', ...others] = html.split(PICTURE);
  const rest = others.map((text) => {
    const end = text.search(/[^\w+/=]/);
    return end < SHORTEST_PICTURE ? PICTURE + text : text.slice(end);
  });
  return before + rest.join('');
}

const kept = new WeakMap<LocalStore, Map<string, Promise<string>>>();

/** However many searches come for a file at a time, it is read once. */
function officeWords(store: LocalStore, item: ItemBelow): Promise<string> {
  const texts = kept.get(store) ?? new Map<string, Promise<string>>();
  kept.set(store, texts);
  const key = `${item.changedAt} ${item.size} ${item.rel}`;
  const known = texts.get(key);
  if (known) return known;
  const reading = readOffice(store, item.rel);
  texts.set(key, reading);
  if (texts.size > MOST_KEPT) texts.delete(texts.keys().next().value!);
  return reading;
}

/** One file after the other: whatever ends the thread ends no other's reading. */
function readOffice(store: LocalStore, rel: string): Promise<string> {
  const reading = lastReading.then(() => readApart(store, rel)).catch(() => '');
  lastReading = reading;
  return reading;
}

const LONGEST_MS = 10_000;
const MOST_MEMORY_MB = 1024;
/** Between two files of a search, the thread waits. */
const REST_MS = 1000;

let lastReading: Promise<unknown> = Promise.resolve();
let thread: AskedThread<WordsTasks> | null = null;
let ending: NodeJS.Timeout | undefined;

async function readApart(store: LocalStore, rel: string): Promise<string> {
  const { path } = await store.fileAt(rel);
  clearTimeout(ending);
  ending = setTimeout(endThread, LONGEST_MS);
  thread ??= startThread<WordsTasks>(new URL('./words-thread.ts', import.meta.url), {
    maxOldGenerationSizeMb: MOST_MEMORY_MB,
  });
  try {
    const words = await thread.ask('read', { path, name: rel });
    clearTimeout(ending);
    ending = setTimeout(endThread, REST_MS);
    return words;
  } catch {
    endThread();
    return '';
  }
}

function endThread(): void {
  clearTimeout(ending);
  thread?.end();
  thread = null;
}
