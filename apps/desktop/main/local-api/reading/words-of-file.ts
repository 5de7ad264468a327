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
/** All that is kept, in characters. */
const MOST_KEPT = 40_000_000;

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

const kept = new WeakMap<LocalStore, Map<string, string>>();

async function officeWords(store: LocalStore, { rel, size, changedAt }: ItemBelow): Promise<string> {
  const texts = kept.get(store) ?? new Map<string, string>();
  kept.set(store, texts);
  const key = `${changedAt} ${size} ${rel}`;
  const known = texts.get(key);
  if (known !== undefined) return known;
  const { fileText } = await import('../../teammate-agent/search/reading/file-text.ts');
  const bytes = await store.readBytes(rel);
  // Others wait for answers, too: each file is read by itself.
  await setImmediate();
  const read = await fileText(rel, bytes).catch(() => null);
  const text = (read?.text ?? '').slice(0, TEXT_CHARS);
  texts.set(key, text);
  let length = 0;
  for (const one of texts.values()) length += one.length;
  for (const [old, one] of texts) {
    if (length <= MOST_KEPT) break;
    texts.delete(old);
    length -= one.length;
  }
  return text;
}
