// What the search reads of a file: the text of a page, of notes, and of documents that other programs write. Those take long
// to read: what was in one is kept until the file changes.
import { setImmediate } from 'node:timers/promises';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import type { ItemBelow } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { pageText, TEXT_CHARS, withLetters } from './page-text.ts';

const NOTES = new Set(['txt', 'md', 'markdown']);
const OFFICE = new Set(['docx', 'odt', 'rtf']);
/** Larger ones are mostly pictures, and take long to read. */
const LARGEST_BYTES = 20 * 2 ** 20;
/** As many as a search reads. */
const MOST_KEPT = 2000;

export function hasWords(rel: string): boolean {
  const extension = extensionOf(leafOf(rel));
  return isHtmlName(rel) || NOTES.has(extension) || OFFICE.has(extension);
}

/** Empty for a file that can't be read. */
export async function wordsOfFile(store: LocalStore, item: ItemBelow): Promise<string> {
  const { rel, size } = item;
  if (size > LARGEST_BYTES) return '';
  try {
    if (OFFICE.has(extensionOf(leafOf(rel)))) return await officeWords(store, item);
    const text = await store.read(rel);
    return isHtmlName(rel) ? pageText(withLetters(text)) : text.slice(0, TEXT_CHARS);
  } catch {
    return '';
  }
}

const kept = new WeakMap<LocalStore, Map<string, Promise<string>>>();

/** However many searches come for a file at a time, it is read once. */
async function officeWords(store: LocalStore, item: ItemBelow): Promise<string> {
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

async function readOffice(store: LocalStore, rel: string): Promise<string> {
  const { fileText } = await import('../../teammate-agent/search/reading/file-text.ts');
  const bytes = await store.readBytes(rel);
  // Others wait for answers, too: each file is read by itself.
  await setImmediate();
  const read = await fileText(rel, bytes).catch(() => null);
  return (read?.text ?? '').slice(0, TEXT_CHARS);
}
