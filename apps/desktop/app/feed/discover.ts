// The long list: it is searched, has categories, and grows while the person scrolls.
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { DISCOVER_COUNT, type FeedAnswer, type FeedCategory, type FeedItem } from '#shared/service/feed.ts';
import { createLogger } from '../core/log/logger.ts';
import { askFeed, inLanguageOf, itemsOf } from './feed-request.ts';
import type { OnGallery } from './top-list.ts';

export interface DiscoverWish {
  /** From the beginning. */
  reset: boolean;
  q?: string;
  category?: string;
  cursor?: string | null;
}

export interface DiscoverState {
  items: readonly FeedItem[];
  cursor: string | null;
  hasMore: boolean;
  isLoading: boolean;
  hasFailed: boolean;
  /** The words were only looked for as they stand. */
  fellBack: boolean;
  categories: readonly FeedCategory[];
  /** It loads more by itself while it shows fewer pages than this. */
  autoLoadLimit: number;
  /** So many come at once. */
  step: number;
}

const AT_FIRST: DiscoverState = {
  items: [],
  cursor: null,
  hasMore: false,
  isLoading: true,
  hasFailed: false,
  fellBack: false,
  categories: [],
  autoLoadLimit: 0,
  step: 0,
};
/** So many answers come by themselves, and after each press. */
const ANSWERS_AT_ONCE = 3;
const LOADS_AHEAD_PX = 1400;

const log = createLogger('feed');

export interface DiscoverQuery {
  type: string;
  locale?: string;
  anonId: string;
}

export interface Discover extends DiscoverState {
  loadDiscover(wish: DiscoverWish): Promise<void>;
  raiseLimit(): void;
  patch(change: (item: FeedItem) => FeedItem): void;
}

export function useDiscover({ type, locale, anonId }: DiscoverQuery, onGallery: OnGallery): Discover {
  const [state, setState] = useState(AT_FIRST);
  const shown = useRef(state);
  shown.current = state;
  const latest = useRef(0);

  const loadDiscover = useCallback<Discover['loadDiscover']>(
    async ({ reset, q = '', category, cursor }) => {
      if (!reset && !shown.current.hasMore) return;
      const request = ++latest.current;
      const change = (part: (now: DiscoverState) => Partial<DiscoverState>) => {
        if (request === latest.current) setState((now) => ({ ...now, ...part(now) }));
      };
      if (reset) change(() => ({ isLoading: true, hasFailed: false }));
      try {
        const answer = await askFeed({
          type,
          limit: DISCOVER_COUNT,
          anonId,
          ...inLanguageOf(locale),
          category: category || undefined,
          q: q.trim() || undefined,
          cursor: (!reset && cursor) || undefined,
        });
        if (request === latest.current && answer.galleryDisabled) onGallery(true);
        change((now) => shownWith(now, answer, reset));
      } catch (error) {
        if (request === latest.current) log.warn('[feed] discover load failed', (error as Error).name);
        change(() => ({
          isLoading: false,
          hasFailed: true,
          ...(reset && { items: [], cursor: null, hasMore: false }),
        }));
      }
    },
    [type, locale, anonId, onGallery],
  );

  const raiseLimit = useCallback(
    () =>
      setState((now) => ({
        ...now,
        autoLoadLimit: raiseAutoLoadLimit(now.items.length, now.autoLoadLimit, now.step),
      })),
    [],
  );
  const patch = useCallback<Discover['patch']>(
    (change) => setState((now) => ({ ...now, items: now.items.map(change) })),
    [],
  );
  return { ...state, loadDiscover, raiseLimit, patch };
}

export function mayLoadByItself(shown: number, limit: number): boolean {
  return shown < limit;
}

export function raiseAutoLoadLimit(shown: number, limit: number, step: number): number {
  return Math.max(shown, limit) + step;
}

/** Calls `more` once for each `cursor` when the end of the list comes near, inside of what scrolls. */
export function useNearEnd(
  end: RefObject<Element | null>,
  scroller: RefObject<Element | null>,
  { isOn, cursor, more }: { isOn: boolean; cursor: string | null; more(): void },
): void {
  const latest = useRef(more);
  latest.current = more;
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each answer it is looked at anew, whatever that has brought.
  useEffect(() => {
    if (!isOn || !end.current || typeof IntersectionObserver === 'undefined') return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        observer.disconnect();
        latest.current();
      },
      { root: scroller.current, rootMargin: `0px 0px ${LOADS_AHEAD_PX}px 0px`, threshold: 0 },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [isOn, cursor, end, scroller]);
}

function shownWith(now: DiscoverState, answer: FeedAnswer, isReset: boolean): Partial<DiscoverState> {
  // A further part that was refused can still be asked for.
  if (!isReset && !Array.isArray(answer.items) && !answer.galleryDisabled)
    return { isLoading: false, hasFailed: true };
  const items = itemsOf(answer);
  const step = items.length * ANSWERS_AT_ONCE;
  // A page may have moved up while the list was read.
  const known = new Set(isReset ? [] : now.items.map(({ slug }) => slug));
  return {
    items: isReset ? items : [...now.items, ...items.filter(({ slug }) => !known.has(slug))],
    cursor: answer.nextCursor ?? null,
    hasMore: Boolean(answer.nextCursor),
    isLoading: false,
    hasFailed: !Array.isArray(answer.items),
    fellBack: answer.fellBackToILIKE === true,
    ...(answer.categories && { categories: answer.categories }),
    ...(isReset && { autoLoadLimit: step, step }),
  };
}
