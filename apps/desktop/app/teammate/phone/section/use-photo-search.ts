// Searches the phone's photos a moment after the last letter.
import { useEffect, useRef, useState } from 'react';
import { photoSearchRun } from '../../model/stores/search-run.ts';
import { callCode, log } from '../native/phone-log.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import { PHONE_MIN_CHARS } from '../search/section-view.ts';
import { ASK_MAX, type PhotoAnswer, runPhotoSearch } from './run-photo-search.ts';
import type { LearnLane } from './use-phone-learn.ts';

export const SEARCH_DEBOUNCE_MS = 220;

export interface FoundPhotos extends PhotoAnswer {
  query: string;
}

export interface PhotoSearchState {
  /** Null until the first answer. */
  found: FoundPhotos | null;
  hasFailed: boolean;
}

const NOTHING: PhotoSearchState = { found: null, hasFailed: false };

export interface PhotoSearchInput {
  photos: PhonePhotos;
  query: string;
  /** The phone offers it, and the person has allowed it. */
  canSearch: boolean;
  /** The phone is still getting to know them: afterwards, it is searched again for whoever has waited. */
  isChanging: boolean;
  locale: string;
  platform: string;
  lane: LearnLane | null;
}

export function usePhotoSearch(input: PhotoSearchInput): PhotoSearchState {
  const { photos, canSearch, isChanging, locale, platform, lane } = input;
  const query = input.query.trim();
  const [state, setState] = useState(NOTHING);
  const runs = useRef(0);
  useEffect(() => {
    if (canSearch) void import('../asks/warm-asks.ts').then(({ warmPhoneAsks }) => warmPhoneAsks(locale));
  }, [canSearch, locale]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: more is found once the phone knows its photos.
  useEffect(() => {
    const own = ++runs.current;
    const isAlive = (): boolean => own === runs.current;
    if (!canSearch || query.length < PHONE_MIN_CHARS) return setState(NOTHING);
    const search = async (): Promise<void> => {
      try {
        const answer = await runPhotoSearch({ photos, query, locale, max: ASK_MAX, platform, lane, isAlive });
        if (!answer) return;
        photoSearchRun.searched();
        setState({ found: { ...answer, query }, hasFailed: false });
      } catch (error) {
        log.warn('[phone-media] search failed', { code: callCode(error) });
        // What these words have found before stays.
        if (isAlive()) setState((now) => (now.found?.query === query ? now : { found: null, hasFailed: true }));
      }
    };
    const timer = setTimeout(() => void search(), SEARCH_DEBOUNCE_MS);
    return () => {
      clearTimeout(timer);
      runs.current++;
    };
  }, [photos, query, canSearch, isChanging, locale, platform, lane]);
  return state;
}
