// Searches the web's pictures, films and sounds while the person types. Only the answer to what stands in the field now counts.
import type { GalleryMedia, MediaItem, MediaSearchAnswer } from '#shared/service/media-gallery.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore } from '../../core/store.ts';

export interface SearchState {
  results: readonly MediaItem[];
  outcome: 'idle' | 'ok' | 'empty' | 'limited' | 'failed';
  isSearching: boolean;
  arrivedAt: number;
}

export interface SearchHost {
  mediaType: GalleryMedia;
  search(query: string): Promise<MediaSearchAnswer>;
  importFromUrl(link: string): void;
  /** What was said about earlier work goes. */
  onBegin(): void;
}

const TYPING_MS = 350;
const IDLE: SearchState = { results: [], outcome: 'idle', isSearching: false, arrivedAt: 0 };
const log = createLogger('media-gallery');

export function mediaSearch({ mediaType, search, importFromUrl, onBegin }: SearchHost) {
  const state = createStore<SearchState>(IDLE);
  // The trimmed term of the newest search that was started, or '' once the field is emptied or the
  // search is ended. It ties an answer to its question: runSearch compares against it after
  // waiting.
  let last = '';
  let waiting: ReturnType<typeof setTimeout> | undefined;

  async function runSearch(query: string): Promise<void> {
    const term = query.trim();
    if (!term) return;
    last = term;
    onBegin();
    // Earlier results stay in the state while the new search runs; only isSearching changes.
    state.update((now) => ({ ...now, isSearching: true }));
    // A rejected search becomes an answer from the provider 'error', so it takes the same path
    // below and ends as 'failed'.
    const { results, provider } = await search(term).catch((error) => {
      log.warn('[search] failed', String(error).slice(0, 120));
      return { results: [], provider: 'error' };
    });
    // If "cat" is answered after "cats" was started, last is "cats" and the late answer is
    // dropped. isSearching stays true for the newer search.
    if (term !== last) return;
    // The provider is looked at first: 'rate-limited' without results gives 'limited', not
    // 'empty'.
    const outcome = OUTCOMES.get(provider) ?? (results.length > 0 ? 'ok' : 'empty');
    state.set({ results, outcome, isSearching: false, arrivedAt: Date.now() });
  }

  return {
    state,
    runSearch,
    /** `immediate`: the person has confirmed it. The address of a picture is fetched, not searched. */
    scheduleSearch(query: string, immediate = false): void {
      clearTimeout(waiting);
      const term = query.trim();
      if (mediaType === 'image' && isWebAddress(term)) {
        if (immediate) importFromUrl(term);
        return;
      }
      if (!term) {
        // Without this, a search that is still running would overwrite IDLE when its answer came.
        last = '';
        onBegin();
        state.set(IDLE);
      } else if (immediate) void runSearch(term);
      else waiting = setTimeout(() => void runSearch(term), TYPING_MS);
    },
    end(): void {
      clearTimeout(waiting);
      last = '';
    },
  };
}

export function isWebAddress(text: string): boolean {
  return /^https?:\/\/\S+$/i.test(text);
}

const OUTCOMES = new Map<string, SearchState['outcome']>([
  ['rate-limited', 'limited'],
  ['error', 'failed'],
]);
