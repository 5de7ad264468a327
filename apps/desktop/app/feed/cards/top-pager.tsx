// The large cards at the top, one at a time. The one that is shown is the page itself, in a frame of its own.
import { ChevronLeft, ChevronRight, ExternalLink } from 'lucide-react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { FeedItem } from '#shared/service/feed.ts';
import { trackFeedSection, useFeedSectionView } from '../../core/analytics/feed-sections.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { isTextEntry } from '../../core/phone/typing.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { CardMenu } from './card-menu.tsx';
import {
  type CardDoors,
  type CardProps,
  LikeButton,
  MakeItYours,
  PagePicture,
  useIsCovered,
} from './feed-card.tsx';
import { MatureCardFrame } from './mature-cover.tsx';

export function TopPager({ items, doors }: { items: readonly FeedItem[]; doors: CardDoors }): ReactNode {
  const { t } = useTranslation();
  const box = useRef<HTMLElement>(null);
  useFeedSectionView(box, 'top', 'pager');
  /** Null: the first, whichever that is. One that somebody has opened stays where it is as lists come. */
  const [slug, setSlug] = useState<string | null>(null);
  const found = items.findIndex((item) => item.slug === slug);
  const index = Math.max(0, found);
  const item = items[index]!;
  const go = (step: number) => {
    trackFeedSection('top', step > 0 ? 'next' : 'previous', 'pager');
    setSlug(items[(index + step + items.length) % items.length]!.slug);
  };
  return (
    <section ref={box} className="fd-pager" aria-label={t('feed.top.title')} data-testid="feed-top">
      <TopCard key={item.slug} item={item} doors={doors} onOpen={() => setSlug(item.slug)} />
      {items.length > 1 && (
        <div className="fd-pager-foot">
          <IconButton label={t('feed.top.previous')} testId="feed-top-previous" onClick={() => go(-1)}>
            <ChevronLeft className="fd-turn" size={20} aria-hidden="true" />
          </IconButton>
          <span aria-live="polite">{t('feed.top.place', { place: index + 1, count: items.length })}</span>
          <IconButton label={t('feed.top.next')} testId="feed-top-next" onClick={() => go(1)}>
            <ChevronRight className="fd-turn" size={20} aria-hidden="true" />
          </IconButton>
        </div>
      )}
    </section>
  );
}

function TopCard({ item, doors, onOpen }: CardProps & { onOpen(): void }): ReactNode {
  const { t } = useTranslation();
  const { title, author, url, slug } = item;
  const isCovered = useIsCovered(item);
  return (
    <article className="fd-top-card" data-testid="feed-top-card" data-slug={slug}>
      {isCovered ? <MatureCardFrame item={item} variant="top" /> : <LivePage item={item} onOpen={onOpen} />}
      <div className="fd-top-caption">
        <div className="fd-names">
          <h2 dir="auto">{title}</h2>
          <p dir="auto">{author.displayName}</p>
        </div>
        <CardMenu item={item} />
        {!isCovered && (
          <>
            <LikeButton item={item} doors={doors} />
            <a
              className="ds-button fd-open"
              href={url}
              target="_blank"
              rel="noopener"
              aria-label={t('feed.card.open', { title })}
            >
              <ExternalLink size={18} aria-hidden="true" />
            </a>
            <MakeItYours item={item} doors={doors} look="primary" />
          </>
        )}
      </div>
    </article>
  );
}

/**
 * A stranger's page. A script can take the keyboard into its frame at any time, also out of an inert one, and read what is typed
 * there. So its scripts run only once somebody tries the page, and no longer than until they write something on the feed.
 */
function LivePage({ item, onOpen }: { item: FeedItem; onOpen(): void }): ReactNode {
  const { t } = useTranslation();
  const frame = useRef<HTMLIFrameElement>(null);
  const [isOpen, setOpen] = useState(false);
  const kind = isOpen ? 'running' : 'still';
  const [loaded, setLoaded] = useState<typeof kind | null>(null);
  const open = () => {
    setOpen(true);
    onOpen();
  };
  useEffect(() => {
    if (!isOpen) return;
    frame.current?.focus();
    const listening = new AbortController();
    // The page is gone before the first letter.
    const leave = ({ target }: Event) => isTextEntry(target as Element) && flushSync(() => setOpen(false));
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('pointerdown', leave, options);
    document.addEventListener('focusin', leave, options);
    return () => listening.abort();
  }, [isOpen]);
  return (
    <div className="fd-top-media" data-loaded={loaded === kind || undefined}>
      <PagePicture item={item} />
      <iframe
        key={kind}
        ref={frame}
        src={item.url}
        title={item.title}
        sandbox={isOpen ? 'allow-scripts allow-forms' : ''}
        inert={!isOpen}
        data-testid="feed-live"
        onLoad={() => setLoaded(kind)}
      />
      {!isOpen && (
        <Button className="fd-try" testId="feed-try" onClick={open}>
          <span>{t('feed.card.try')}</span>
        </Button>
      )}
    </div>
  );
}
