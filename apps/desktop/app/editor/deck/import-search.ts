// Finds other decks of the workspace by what is typed, and opens one to take slides from.

import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { searchedName } from '#shared/text/searched-name.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { isDeckHtml } from './deck-path.ts';

export interface SearchHit {
  path: string;
  name?: string;
}

export interface PickedDeck {
  hit: SearchHit;
  html: string;
}

const WAIT_MS = 250;
const MOST_CANDIDATES = 10;
const log = createLogger('deck-import');

export interface DeckSearch {
  /** Null before the first search. */
  hits: SearchHit[] | null;
  isBusy: boolean;
  /** The last search, or the presentation that was to be opened, got no answer. */
  hasFailed: boolean;
  picked: PickedDeck | null;
  open(hit: SearchHit): Promise<void>;
  back(): void;
}

/** A deck is found by what it says, and by its name when it is among the pages. */
export function useDeckSearch(
  query: string,
  currentPath: string | null,
  pages: () => readonly string[] | Promise<readonly string[]>,
): DeckSearch {
  const [hits, setHits] = useState<SearchHit[] | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [picked, setPicked] = useState<PickedDeck | null>(null);
  const opening = useRef(0);
  const called = useEffectEvent(async (name: string) =>
    (await pages()).filter((path) => searchedName(nameOf({ path })).includes(searchedName(name))),
  );
  const typed = query.trim();

  useEffect(() => {
    setFailed(false);
    if (!typed) {
      setHits(null);
      return;
    }
    const run = new AbortController();
    const timer = setTimeout(async () => {
      setBusy(true);
      const found = await findDecks(typed, called(typed), currentPath, run.signal);
      if (run.signal.aborted) return;
      setHits(found ?? []);
      setFailed(!found);
      setBusy(false);
    }, WAIT_MS);
    return () => {
      clearTimeout(timer);
      run.abort();
      setBusy(false);
    };
  }, [typed, currentPath]);

  const open = async (hit: SearchHit) => {
    const request = ++opening.current;
    setBusy(true);
    setFailed(false);
    try {
      const file = await ask('GET /files/*', { rest: hit.path });
      if (request === opening.current && isDeckHtml(file?.content)) setPicked({ hit, html: file.content });
    } catch (error) {
      log.warn('[deck-import] open failed', messageOf(error));
      if (request === opening.current) setFailed(true);
    } finally {
      if (request === opening.current) setBusy(false);
    }
  };
  return { hits, isBusy, hasFailed, picked, open, back: () => setPicked(null) };
}

/** A deck that is the main page of a folder is known by the folder's name. */
export function itemOf({ path }: SearchHit): string {
  return isMainPageName(leafOf(path)) ? parentOf(path) : path;
}

export function nameOf(hit: SearchHit): string {
  const name = hit.name && !isMainPageName(hit.name) ? hit.name : leafOf(itemOf(hit));
  return name.replace(/\.html?$/i, '');
}

/** Null when the service can't search. */
async function findDecks(
  query: string,
  pagesCalled: Promise<readonly string[]>,
  currentPath: string | null,
  signal: AbortSignal,
): Promise<SearchHit[] | null> {
  try {
    const search = ask('GET /search', {}, { query: { q: query }, signal });
    const [called, answer] = await Promise.all([pagesCalled, search]);
    const workspace = currentPath?.split('/')[0];
    const mostOf = (hits: SearchHit[]) =>
      hits
        .filter(
          ({ path }) =>
            /\.html?$/i.test(path) && path !== currentPath && (!workspace || path.split('/')[0] === workspace),
        )
        .slice(0, MOST_CANDIDATES);
    const named = mostOf(called.map((path) => ({ path })));
    // Many documents may have the name, and none of them be a deck.
    const found = mostOf(resultsIn(answer)).filter(({ path }) => !named.some((one) => one.path === path));
    const candidates = [...named, ...found];
    const decks = await Promise.all(
      candidates.map(async ({ path }) => {
        const file = await ask('GET /files/*', { rest: path }, { signal }).catch(() => null);
        return isDeckHtml(file?.content);
      }),
    );
    return candidates.filter((_hit, index) => decks[index]);
  } catch (error) {
    if (!signal.aborted) log.warn('[deck-import] search failed', messageOf(error));
    return null;
  }
}

/** The service answers a list, or a record that holds one. */
function resultsIn(answer: unknown): SearchHit[] {
  const list = Array.isArray(answer) ? answer : (answer as { results?: unknown } | null)?.results;
  return Array.isArray(list) ? list.filter((hit) => typeof hit?.path === 'string') : [];
}

function messageOf(error: unknown): string {
  return String((error as Error)?.message ?? error).slice(0, 80);
}
