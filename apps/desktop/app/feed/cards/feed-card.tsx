// A published page as a card: its picture, who made it, and what a visitor can do with it.
import { Heart } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { FeedItem } from '#shared/service/feed.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useSafety } from '../../reader-safety/reader-safety.ts';
import type { Customizing } from '../start/customize-page.ts';
import { CardMenu } from './card-menu.tsx';
import { formatCount } from './count-text.ts';
import { MatureCardFrame } from './mature-cover.tsx';

const MOST_ATTEMPTS = 5;
const AGAIN_AFTER_MS = 2000;

/** What the cards of the screen share. */
export interface CardDoors {
  like(slug: string): void;
  customizing: Customizing;
}

export interface CardProps {
  item: FeedItem;
  doors: CardDoors;
}

export function FeedCard({ item, doors }: CardProps): ReactNode {
  const { title, author, url, slug } = item;
  const isCovered = useIsCovered(item);
  return (
    <article className="fd-card" data-testid="feed-card" data-slug={slug}>
      {isCovered ? (
        <MatureCardFrame item={item} />
      ) : (
        <>
          <a className="fd-picture" href={url} target="_blank" rel="noopener" aria-label={title}>
            <PagePicture item={item} />
          </a>
          <div className="fd-caption">
            <div className="fd-names">
              <h3 dir="auto">{title}</h3>
              <p dir="auto">{author.displayName}</p>
            </div>
            <CardMenu item={item} />
          </div>
          <div className="fd-actions">
            <MakeItYours item={item} doors={doors} />
            <LikeButton item={item} doors={doors} />
          </div>
        </>
      )}
    </article>
  );
}

export function useIsCovered({ mature }: FeedItem): boolean {
  return useSafety().matureConfirmed ? false : mature === true;
}

/** Its title stands there until the picture has come. One that was published just now may still be drawn. */
export function PagePicture({
  item: { title, picture },
}: {
  item: Pick<FeedItem, 'title' | 'picture'>;
}): ReactNode {
  const [attempt, setAttempt] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    if (!hasFailed || attempt >= MOST_ATTEMPTS) return;
    const clock = setTimeout(
      () => {
        setAttempt(attempt + 1);
        setFailed(false);
      },
      AGAIN_AFTER_MS * 2 ** attempt,
    );
    return () => clearTimeout(clock);
  }, [hasFailed, attempt]);
  return (
    <>
      <span className="fd-no-picture" aria-hidden="true" dir="auto">
        {title}
      </span>
      {picture && !hasFailed && (
        <img
          key={attempt}
          src={apiResourceUrl(picture)}
          alt=""
          loading="lazy"
          decoding="async"
          onError={() => setFailed(true)}
        />
      )}
    </>
  );
}

export function LikeButton({ item, doors }: CardProps): ReactNode {
  const { t } = useTranslation();
  const { slug, title, likedByMe, likeCount } = item;
  return (
    <button
      type="button"
      className="ds-button fd-like"
      aria-pressed={likedByMe}
      data-testid="feed-like"
      onClick={() => doors.like(slug)}
    >
      <Heart size={18} aria-hidden="true" fill={likedByMe ? 'currentColor' : 'none'} />
      <span className="ds-hidden-text">{t('feed.card.like', { title })}</span>
      <span>{formatCount(likeCount)}</span>
    </button>
  );
}

export function MakeItYours({
  item: { slug, title },
  doors: { customizing },
  look = 'outline',
}: CardProps & { look?: 'outline' | 'primary' }): ReactNode {
  const { t } = useTranslation();
  return (
    <Button
      look={look}
      busy={customizing.slug === slug}
      testId="feed-copy"
      title={t('feed.card.copyHint', { title })}
      onClick={() => customizing.customizePage(slug)}
    >
      {t('feed.card.copy')}
    </Button>
  );
}
