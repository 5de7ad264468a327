// The long list of the feed, with its search and categories.
import { Search } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import type { FeedCategory, FeedItem } from '#shared/service/feed.ts';
import { trackFeedSection, useFeedSectionView } from '../core/analytics/feed-sections.ts';
import { Button } from '../core/kit/controls/button.tsx';
import { Chip } from '../core/kit/controls/chip.tsx';
import { useTranslation } from '../core/words/provider.tsx';
import { type CardDoors, FeedCard } from './cards/feed-card.tsx';
import { type Discover, mayLoadByItself, useNearEnd } from './discover.ts';
import { ListFailed } from './list-failed.tsx';
import { DiscoverGridSkeleton } from './skeletons.tsx';

/**
 * Each change of the words starts this wait anew, so a word typed quickly costs one request.
 */
const SEARCHED_AFTER_MS = 300;

export interface DiscoverSectionProps {
  discover: Discover;
  /** Without the pages of people whom the visitor has blocked. */
  items: readonly FeedItem[];
  /**
   * Read once, as the first state of category. A later change of this prop doesn't move the
   * choice.
   */
  firstCategory: string;
  scroller: RefObject<HTMLElement | null>;
  doors: CardDoors;
}

export function DiscoverSection(props: DiscoverSectionProps): ReactNode {
  const { discover, items, firstCategory, scroller, doors } = props;
  const { t } = useTranslation();
  const [box, end] = [useRef<HTMLElement>(null), useRef<HTMLDivElement>(null)];
  const [category, setCategory] = useState(firstCategory);
  const [query, setQuery] = useState('');
  const [isSearching, setSearching] = useState(false);
  const { loadDiscover, hasMore, isLoading, hasFailed, cursor, autoLoadLimit } = discover;
  // Counts what has been loaded, not the filtered items. Otherwise blocked authors would make the
  // list look shorter than it is, and it would load more by itself than autoLoadLimit allows.
  const shown = discover.items.length;
  useFeedSectionView(box, 'discover', 'list');

  // Rewritten on each render, so a timer or observer that was set up in an earlier render still
  // sends the newest words and category.
  const wish = useRef({ q: query, category });
  wish.current = { q: query, category };
  // Kept in a ref so that the effect below can leave it out of its dependencies. Typing then
  // doesn't load at once through the effect, but goes through the timer in search.
  const start = useRef(() => loadDiscover({ reset: true, ...wish.current }));
  start.current = () => loadDiscover({ reset: true, ...wish.current });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another language or category is another list.
  useEffect(() => void start.current(), [loadDiscover, category]);
  const clock = useRef(0);
  useEffect(() => () => clearTimeout(clock.current), []);
  const search = (words: string) => {
    setQuery(words);
    setSearching(true);
    clearTimeout(clock.current);
    // loadDiscover catches its own failures, so the line after the await is reached then too, and
    // the grid doesn't stay busy.
    clock.current = window.setTimeout(async () => {
      await start.current();
      setSearching(false);
    }, SEARCHED_AFTER_MS);
  };
  // The cursor says where the next part begins. loadDiscover does nothing here when hasMore is
  // false.
  const more = () => void loadDiscover({ reset: false, ...wish.current, cursor });
  // If the first answer brings 24 pages, the limit becomes 72: the list grows by itself at 24 and
  // 48, and at 72 the button takes over. A failure stops it too, so that a refused request isn't
  // repeated without a press.
  const loadsAlone = hasMore && !isLoading && !hasFailed && mayLoadByItself(shown, autoLoadLimit);
  useNearEnd(end, scroller, { isOn: loadsAlone, cursor, more });

  return (
    <section ref={box} className="fd-section" data-testid="feed-discover">
      <div className="fd-head">
        <h2 className="mk-heading">{t('feed.discover.title')}</h2>
        <label className="fd-search">
          <Search size={16} aria-hidden="true" />
          <input
            type="search"
            className="ds-field"
            data-testid="feed-search"
            placeholder={t('feed.discover.search')}
            aria-label={t('feed.discover.search')}
            value={query}
            onChange={(event) => search(event.target.value)}
          />
        </label>
      </div>
      <CategoryChips
        categories={discover.categories}
        active={category}
        chooseCategory={(chosen) => setCategory(chosen === category ? '' : chosen)}
      />
      {isLoading && shown === 0 ? (
        <DiscoverGridSkeleton />
      ) : (
        <div className="fd-grid" data-testid="feed-grid" aria-busy={isSearching || isLoading}>
          {items.map((item) => (
            <FeedCard key={item.slug} item={item} doors={doors} />
          ))}
        </div>
      )}
      {!isLoading && !hasFailed && items.length === 0 && (
        <p className="fd-note" role="status">
          {t(discover.fellBack ? 'feed.discover.noneAsWritten' : 'feed.discover.none')}
        </p>
      )}
      {hasFailed && <ListFailed retry={shown > 0 ? more : () => void start.current()} />}
      <div ref={end} />
      {hasMore && !isLoading && !hasFailed && !loadsAlone && (
        <Button
          look="outline"
          className="fd-more"
          testId="feed-more"
          onClick={() => {
            trackFeedSection('discover', 'more', 'list');
            // Without a higher limit, each further part would need its own press. With 72 shown, a
            // limit of 72 and a step of 72, it rises to 144, and the list loads by itself again
            // until then.
            discover.raiseLimit();
            more();
          }}
        >
          {t('feed.discover.more')}
        </Button>
      )}
    </section>
  );
}

interface ChipsProps {
  categories: readonly FeedCategory[];
  active: string;
  chooseCategory(category: string): void;
}

function CategoryChips({ categories, active, chooseCategory }: ChipsProps): ReactNode {
  const { t } = useTranslation();
  // Until an answer has brought categories there is nothing to choose, and an empty group would
  // still be announced by its label.
  if (categories.length === 0) return null;
  return (
    <div className="fd-chips" role="group" aria-label={t('feed.discover.categories')}>
      {categories.map(({ category, count }) => {
        // Categories come from the service, so one may have no words here. A label that equals its
        // key counts as untranslated, and the category's own name is shown.
        const key = `feed.category.${category}`;
        const label = t(key);
        return (
          <Chip
            key={category}
            data-category={category}
            data-count={count}
            isChosen={category === active}
            onClick={() => chooseCategory(category)}
          >
            {label === key ? category : label} <small>{count}</small>
          </Chip>
        );
      })}
    </div>
  );
}
