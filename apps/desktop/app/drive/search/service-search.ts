// What a search of the drive asks the service once typing pauses: files that the loaded tree doesn't tell of, and which
// guide the person may be after. Neither ever holds up a letter, and neither tells of a failure.
import { useEffect, useState } from 'react';
import { isMainPageName, segmentsOf } from '#shared/files/drive-path.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import type { Translate } from '../../core/words/translate.ts';
import { type ContentHit, contentLocation } from '../browser/top-bar/content-hit.ts';
import { titleFromFileName } from '../model/page-names.ts';
import type { RankedItem } from './fuzzy-score.ts';
import type { Guide } from './guide-match.ts';

export const LEAST_LETTERS = 3;
export const SEARCH_WAIT_MS = 280;
export const GUESS_WAIT_MS = 300;

export interface ServiceResult extends ContentHit {
  name: string;
  label: string;
  thumbnailUrl?: string | null;
}

export interface GuideGuess {
  guides: readonly Guide[];
  answer: string;
}

const NO_HITS: readonly RankedItem[] = [];
const NO_GUESS: GuideGuess = { guides: [], answer: '' };

/**
 * Without a workspace nobody is asked. The hits of the last query stay until those of the next are there: `isSearching` says
 * so from the first moment on. `hasFailed`: nobody knows whether the files say it.
 */
export function useServiceSearch(
  query: string,
  wsSlug: string | null,
): { hits: readonly RankedItem[]; isSearching: boolean; hasFailed: boolean } {
  const [answer, setAnswer] = useState({ query: '', hits: NO_HITS, hasFailed: false });
  const isAsked = query.length >= LEAST_LETTERS && wsSlug !== null;
  useEffect(() => {
    if (!isAsked) return setAnswer({ query, hits: NO_HITS, hasFailed: false });
    return afterPause(SEARCH_WAIT_MS, async (signal) => {
      const found = await ask('GET /search', {}, { query: { q: query, wsSlug }, signal, silent: true })
        .then(({ results }) => results.map(hitOf))
        .catch(() => null);
      if (!signal.aborted) setAnswer({ query, hits: found ?? NO_HITS, hasFailed: found === null });
    });
  }, [query, wsSlug, isAsked]);
  return {
    hits: isAsked ? answer.hits : NO_HITS,
    isSearching: isAsked && answer.query !== query,
    hasFailed: isAsked && answer.hasFailed,
  };
}

/** The key of the text for an empty list. */
export function nothingFound(hasFailed: boolean): string {
  return hasFailed ? 'search.onlyNames' : 'search.noneInFiles';
}

/** What was found by its name, then by its words, and last what merely has the letters somewhere. */
export function withHits(found: readonly RankedItem[], hits: readonly RankedItem[]): RankedItem[] {
  const named = found.filter(({ foundBy }) => foundBy === 'name');
  const listed = new Set<string>();
  return [...named, ...hits, ...found].filter(({ path }) => !listed.has(path) && listed.add(path));
}

/** With an empty catalog nobody is asked. `context` says where the person is. */
export function useGuideGuess(
  query: string,
  catalog: readonly Guide[],
  context: string,
  t: Translate,
): GuideGuess {
  const [guess, setGuess] = useState(NO_GUESS);
  useEffect(() => {
    setGuess(NO_GUESS);
    if (query.length < LEAST_LETTERS || catalog.length === 0) return;
    return afterPause(GUESS_WAIT_MS, async (signal) => {
      const actions = catalog.map(({ place, title, keywords }) => ({ id: place, title: t(title), keywords }));
      const response = await fetch(`${apiBase()}/ai/search-intent`, {
        method: 'POST',
        credentials: 'include',
        headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
        body: JSON.stringify({ query, actions, context }),
        signal,
      });
      if (!response.ok) return;
      const { actionIds, answer } = await response.json();
      const guideById = (id: unknown) => catalog.find(({ place }) => place === id) ?? [];
      const guides = Array.isArray(actionIds) ? actionIds.flatMap(guideById) : [];
      if (!signal.aborted) setGuess({ guides, answer: typeof answer === 'string' ? answer : '' });
    });
  }, [query, catalog, context, t]);
  return guess;
}

/** A main page is called after its folder. */
export function hitOf(hit: ServiceResult): RankedItem {
  const { path, name, label, thumbnailUrl, snippet } = hit;
  const folder = isMainPageName(name) ? segmentsOf(path).slice(1, -1).at(-1) : undefined;
  return {
    path,
    name,
    label: folder ? titleFromFileName(folder) : label,
    folderLabel: contentLocation(hit, folder ?? label).where,
    thumbnailUrl: thumbnailUrl ?? undefined,
    snippet,
    type: 'file',
    readOnly: false,
    haystack: '',
    foundBy: 'words',
    depth: 0,
    score: 0,
    matchIndices: [],
  };
}

/** Answers the function that calls it off, whether it is still to come or under way. */
function afterPause(waitMs: number, ask: (signal: AbortSignal) => Promise<void>): () => void {
  const stop = new AbortController();
  const timer = setTimeout(() => ask(stop.signal).catch(() => {}), waitMs);
  return () => {
    clearTimeout(timer);
    stop.abort();
  };
}
