// The public home: a visitor says what they need, or finds a page that somebody has published and makes it their own.
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { type FeedItem, TOP_COUNT } from '#shared/service/feed.ts';
import { useFeedSectionView } from '../core/analytics/feed-sections.ts';
import { lazyNamed } from '../core/host/lazy-named.ts';
import { session } from '../core/session/session.ts';
import { useStore } from '../core/store.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { MarketingShell } from '../marketing/frame/marketing-shell.tsx';
import { RiseTitle } from '../marketing/frame/reveal.tsx';
import { type RunOfFeed, siteHost } from '../marketing/frame/site-host.ts';
import { useSafety } from '../reader-safety/reader-safety.ts';
import { type CardDoors, FeedCard } from './cards/feed-card.tsx';
import { useLikes } from './cards/likes.ts';
import { TopPager } from './cards/top-pager.tsx';
import { type CuratedFeed, useCuratedFeed } from './curated.ts';
import { useDiscover } from './discover.ts';
import { DiscoverSection } from './discover-section.tsx';
import { featuredIdIn, resolveFeaturedPage } from './featured.ts';
import './feed.css';
import { withShowcaseLead } from './lead-order.ts';
import { getLikeAnonId } from './like-id.ts';
import { ListFailed } from './list-failed.tsx';
import { captureWorkspaceIds, resolveWorkspaceItems, splitPinned } from './pinned.ts';
import { usePublicAvailability } from './public-flags.ts';
import { TopPagerSkeleton } from './skeletons.tsx';
import { useCustomizing } from './start/customize-page.ts';
import { PromptBox, type PromptBoxProps } from './start/prompt-box.tsx';
import { useTopList } from './top-list.ts';
import { useTopPin } from './top-pin.ts';

/** What shows the program itself: the first card doesn't wait for it, and nothing moves as it comes. */
const loadShowcases = () => import('../marketing/home/showcases.tsx');
const HomeShowcases = lazyNamed(loadShowcases, 'HomeShowcases', () => <div className="fd-room" />);
/**
 * Comes from the same module as HomeShowcases, so one import serves both.
 */
const HomeEnd = lazyNamed(loadShowcases, 'HomeEnd');

const DEMOS_COUNT = 50;

/** At "/" and "/feed". Where the service answers requests in the chat, the application takes them over. */
export function FeedHome(): ReactNode {
  // The host is asked for its run only after the session check, as the effect below waits for
  // this.
  const isKnown = useStore(session, ({ authChecked }) => authChecked);
  // Made once per mount, so FeedScreen gets its promise at the first render, while the answer is
  // still open. If the effect runs again, a second resolve changes nothing.
  const [run] = useState(() => Promise.withResolvers<RunOfFeed | null>());
  useEffect(() => {
    const find = async () => (await siteHost().feedRun?.()) ?? null;
    // Without it, requests are built as always.
    if (isKnown) find().then(run.resolve, () => run.resolve(null));
  }, [isKnown, run]);
  return <FeedScreen onSpaCreate={run.promise} />;
}

/** At "/demos". */
export function DemosScreen(): ReactNode {
  return <FeedScreen mode="demos" />;
}

export interface FeedScreenProps {
  /** Demos have only the lists. */
  mode?: 'feed' | 'demos';
  onSpaCreate?: PromptBoxProps['onSpaCreate'];
}

export function FeedScreen({ mode = 'feed', onSpaCreate }: FeedScreenProps): ReactNode {
  const { t, locale } = useTranslation();
  const scroller = useRef<HTMLDivElement>(null);
  // The function is handed over uncalled, so it runs for the first render only. A stable value
  // matters: the lists ask again when anonId changes.
  const [anonId] = useState(getLikeAnonId);
  // Raised by the lists through their callback when an answer says that the gallery is disabled.
  // The setter keeps its identity, so passing it on doesn't rebuild loadDiscover, which would
  // start the list again.
  const [isGalleryOff, setGalleryOff] = useState(false);
  const isDemos = mode === 'demos';
  const flags = usePublicAvailability();
  const limit = isDemos ? DEMOS_COUNT : TOP_COUNT;
  const top = useTopList({ type: 'all', limit, locale, anonId }, setGalleryOff);
  const discover = useDiscover({ type: 'all', locale, anonId }, setGalleryOff);
  // When the gallery goes off later, enabled turns false and the hook empties its list.
  const curated = useCuratedFeed({ enabled: !isDemos && !isGalleryOff, anonId });
  const named = useNamedPages(anonId, locale);
  useTopPin(scroller);

  const category = categoryInAddress();
  const { blocked } = useSafety();
  // Blocked authors are filtered out for display, while the hooks keep their pages. Unblocking
  // somebody therefore brings the pages back without a request.
  const seen = useCallback(
    (items: readonly FeedItem[]) => items.filter(({ author }) => !blocked.has(author.id)),
    [blocked],
  );
  // Named pages stand before the top list, and the lead order touches the top list alone, so it
  // can't push them back. onceEach keeps the first of two equal slugs: with b named and a, b, c on
  // top, b keeps its place in front and isn't repeated.
  const pager = useMemo(
    () => seen(onceEach([...named.items, ...withShowcaseLead(top.items)])),
    [seen, named.items, top.items],
  );
  const like = useLikes({
    find: (slug) => [...pager, ...discover.items, ...curated.items].find((item) => item.slug === slug),
    patch: (change) => {
      // One page can stand in several lists, so the change goes to all four, or its cards would
      // disagree. Each list runs it over all its items, so it must return those it doesn't mean as
      // they are.
      for (const list of [top, discover, curated, named]) list.patch(change);
    },
  });
  const customizing = useCustomizing(mode);
  // Cards get the same object until like or customizing changes.
  const doors = useMemo<CardDoors>(() => ({ like, customizing }), [like, customizing]);

  return (
    <MarketingShell testId={mode} scrollRef={scroller}>
      <div className="fd">
        <header className="fd-hero">
          <RiseTitle text={t(isDemos && !isGalleryOff ? 'feed.demos.title' : 'feed.hero.title')} />
          <p className="mk-lede">
            {t(isGalleryOff ? 'feed.hero.ledeAlone' : isDemos ? 'feed.demos.lede' : 'feed.hero.lede')}
          </p>
          {(!isDemos || isGalleryOff) && <PromptBox flags={flags} onSpaCreate={onSpaCreate} />}
        </header>
        {/* Whoever comes for one category sees it first. */}
        {!isGalleryOff &&
          !category &&
          (pager.length > 0 ? (
            <TopPager items={pager} doors={doors} />
          ) : top.isLoading ? (
            <TopPagerSkeleton />
          ) : (
            top.hasFailed && <ListFailed retry={top.retry} />
          ))}
        {!isDemos && <HomeShowcases scroller={scroller} />}
        {!isGalleryOff && (
          <>
            {!isDemos && <Curated curated={curated} items={seen(curated.items)} doors={doors} />}
            <DiscoverSection
              discover={discover}
              items={seen(discover.items)}
              firstCategory={category}
              scroller={scroller}
              doors={doors}
            />
          </>
        )}
        {!isDemos && <HomeEnd scroller={scroller} />}
      </div>
    </MarketingShell>
  );
}

interface CuratedProps {
  curated: CuratedFeed;
  items: readonly FeedItem[];
  doors: CardDoors;
}

function Curated({ curated, items, doors }: CuratedProps): ReactNode {
  const { t } = useTranslation();
  const box = useRef<HTMLElement>(null);
  useFeedSectionView(box, 'curated', 'list');
  // Only a finished, empty list hides the section, also when its authors are all blocked. After a
  // failure it stays, since the retry is offered inside.
  if (curated.loaded && items.length === 0 && !curated.hasFailed) return null;
  return (
    <section ref={box} className="fd-section" data-testid="feed-curated">
      <h2 className="mk-heading">{t('feed.curated.title')}</h2>
      {curated.hasFailed && <ListFailed retry={curated.retry} />}
      <div className="fd-grid">
        {items.map((item) => (
          <FeedCard key={item.slug} item={item} doors={doors} />
        ))}
      </div>
    </section>
  );
}

/** What the address names comes first: one page, or those of some workspaces. */
function useNamedPages(anonId: string, lang: string) {
  const [items, setItems] = useState<readonly FeedItem[]>([]);
  useEffect(() => {
    // Read when the effect runs: at mount, and again for another anonId or language. A change of
    // the address alone doesn't load anything.
    const [id, workspaces] = [featuredIdIn(location.pathname), captureWorkspaceIds(location.search)];
    if (!id && workspaces.length === 0) return;
    const request = new AbortController();
    const given = { signal: request.signal, anonId };
    const load = async () => {
      // Both are asked at the same time, and nothing shows until both are done, so the pages don't
      // change places as answers arrive. Without an ID, the first is null at once.
      const [featured, pinned] = await Promise.all([
        resolveFeaturedPage(id, given),
        resolveWorkspaceItems(workspaces, { ...given, lang }),
      ]);
      // One of the workspace pages becomes the lead and the others follow in their order: if c is
      // picked from a, b, c, the result is c, a, b.
      const { lead, rest } = splitPinned(pinned);
      // resolveFeaturedPage answers an abort with null instead of rejecting, so the signal has to
      // be checked here, or an outdated load could overwrite the newer one. The filter drops a
      // missing page or lead.
      if (!request.signal.aborted) setItems([featured, lead, ...rest].filter((item) => item !== null));
    };
    void load();
    return () => request.abort();
  }, [anonId, lang]);
  const patch = useCallback((change: (item: FeedItem) => FeedItem) => setItems((now) => now.map(change)), []);
  return { items, patch };
}

/**
 * The empty string stands for no category. FeedScreen shows the pager only then, and
 * DiscoverSection starts with this value.
 */
function categoryInAddress(): string {
  return new URLSearchParams(location.search).get('category') ?? '';
}

/**
 * Keeps an item only where its slug occurs first: of a, b, a the third finds index 0 instead of 2
 * and goes. It searches the list for each item, which suits short lists.
 */
function onceEach(items: readonly FeedItem[]): FeedItem[] {
  return items.filter(({ slug }, index) => items.findIndex((item) => item.slug === slug) === index);
}
