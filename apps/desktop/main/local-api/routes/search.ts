// Finds the pages and documents that hold some words. There is no index: they are read, those that were changed last first.
import { leafOf } from '#shared/files/drive-path.ts';
import type { FoundPage, SearchRoutes } from '#shared/service/files.ts';
import { fold } from '#shared/text/fold.ts';
import { itemsBelow } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json } from '../answers.ts';
import type { TableFor } from '../api-call.ts';
import { hasWords, wordsOfFile } from '../reading/words-of-file.ts';

const MOST_RESULTS = 20;
/** So many are read for one search. */
const MOST_PAGES = 2000;
const READ_AT_ONCE = 16;

export function searchRoutes(store: LocalStore): TableFor<SearchRoutes> {
  return {
    'GET /search': async ({ query }) => json(200, { results: await searchPages(store, query.get('q') ?? '') }),
  };
}

/** `folder`: only those in it. */
export async function searchPages(store: LocalStore, words: string, folder = ''): Promise<FoundPage[]> {
  const wanted = fold(words.trim());
  if (!wanted) return [];
  const pages = (await itemsBelow(store, folder))
    .filter(({ rel, isFolder }) => !isFolder && hasWords(rel))
    .sort((a, b) => b.changedAt - a.changedAt)
    .slice(0, MOST_PAGES);
  const found: FoundPage[] = [];
  for (let at = 0; at < pages.length && found.length < MOST_RESULTS; at += READ_AT_ONCE) {
    const read = pages.slice(at, at + READ_AT_ONCE).map(async (item) => {
      const { rel } = item;
      const snippet = snippetIn(await wordsOfFile(store, item), wanted);
      const name = leafOf(rel);
      const label = name.replace(/\.html?$/i, '');
      return snippet === null ? [] : { path: store.keyOf(rel), name, label, thumbnailUrl: null, snippet };
    });
    found.push(...(await Promise.all(read)).flat());
  }
  return found.slice(0, MOST_RESULTS);
}

/** The found words between their two marks, with some text around them; null for a text that doesn't hold them. */
function snippetIn(words: string, wanted: string): string | null {
  const text = words.replace(/\s+/g, ' ');
  const start = fold(text).indexOf(wanted);
  const end = start + wanted.length;
  return start === -1
    ? null
    : `${text.slice(Math.max(0, start - 80), start)}\u0002${text.slice(start, end)}\u0003${text.slice(end, end + 80)}`;
}
