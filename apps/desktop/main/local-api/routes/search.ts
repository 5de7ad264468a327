// Finds the pages and documents that hold some words. There is no index: they are read, those that were changed last first.
import { setTimeout } from 'node:timers/promises';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import type { FoundPage, SearchRoutes } from '#shared/service/files.ts';
import { ROOM_IN_QUOTES, withEvenSigns } from '#shared/text/even-signs.ts';
import { fold } from '#shared/text/fold.ts';
import { type ItemBelow, itemsBelow } from '../../workspace/items-below.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { json } from '../answers.ts';
import type { TableFor } from '../api-call.ts';
import { hasWords, wordsOfFile } from '../reading/words-of-file.ts';

const MOST_RESULTS = 20;
/** So many pages are read for one search, and as many documents. */
const MOST_PAGES = 2000;
const READ_AT_ONCE = 16;
/** To read a drive full of documents for the first time can take longer. Those that aren't read by then, a later search finds. */
const LONGEST_WAIT_MS = 8000;

export function searchRoutes(store: LocalStore): TableFor<SearchRoutes> {
  return {
    'GET /search': async ({ query }) => json(200, { results: await searchPages(store, query.get('q') ?? '') }),
  };
}

/** `folder`: only those in it. However many documents there are, they keep no page from being found. */
export async function searchPages(store: LocalStore, words: string, folder = ''): Promise<FoundPage[]> {
  const wanted = fold(withEvenSigns(words.normalize('NFC').replace(/\s+/g, ' ').trim()));
  if (!wanted) return [];
  const files = (await itemsBelow(store, folder))
    .filter(({ rel, isFolder }) => !isFolder && hasWords(rel))
    .sort(lastChangedFirst);
  const late = setTimeout(LONGEST_WAIT_MS, '', { ref: false });
  const find = async (isPage: boolean): Promise<Found[]> => {
    const some = files.filter(({ rel }) => isHtmlName(rel) === isPage).slice(0, MOST_PAGES);
    const [found, apart]: [Found[], Found[]] = [[], []];
    for (let at = 0; at < some.length && found.length < MOST_RESULTS; at += READ_AT_ONCE) {
      const read = some.slice(at, at + READ_AT_ONCE).map(async (item) => {
        const place = placeIn(await wordsOfFile(store, item, late), wanted);
        return place ? { ...item, ...place } : [];
      });
      for (const one of (await Promise.all(read)).flat()) (one.isApart ? apart : found).push(one);
    }
    return [...found, ...apart].slice(0, MOST_RESULTS);
  };
  const found = (await Promise.all([find(true), find(false)])).flat();
  found.sort((one, other) => Number(one.isApart) - Number(other.isApart) || lastChangedFirst(one, other));
  return found.map(({ rel, snippet }) => {
    const name = leafOf(rel);
    const label = name.replace(/\.html?$/i, '');
    return { path: store.keyOf(rel), name, label, thumbnailUrl: null, snippet };
  });
}

interface FoundPlace {
  snippet: string;
  /** The words don't stand together. */
  isApart: boolean;
}

type Found = ItemBelow & FoundPlace;

function lastChangedFirst(one: ItemBelow, other: ItemBelow): number {
  return other.changedAt - one.changedAt;
}

/**
 * The found words between their two marks, with some text around them; the longest one where they stand apart. Null for a text that
 * doesn't hold them all.
 */
function placeIn(words: string, wanted: string): FoundPlace | null {
  const text = words.normalize('NFC').replace(ROOM_IN_QUOTES, '').replace(/\s+/g, ' ');
  const folded = fold(withEvenSigns(text));
  const isApart = !folded.includes(wanted);
  const all = wanted.split(' ');
  if (isApart && !all.every((word) => folded.includes(word))) return null;
  const shown = isApart ? all.reduce((one, other) => (other.length > one.length ? other : one)) : wanted;
  const start = folded.indexOf(shown);
  const end = start + shown.length;
  const snippet = `${text.slice(Math.max(0, start - 80), start)}\u0002${text.slice(start, end)}\u0003${text.slice(end, end + 80)}`;
  return { snippet, isApart };
}
