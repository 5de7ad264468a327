/*
 * Draws one gallery page in two separate pieces, a picture that links to the page and its title
 * above its handle, so that a list can place them where it likes.
 */
import type { ReactNode } from 'react';
import type { GalleryCandidate } from '#shared/service/admin/gallery.ts';
import { PagePicture } from '../../feed/cards/feed-card.tsx';
import '../../feed/feed.css';

/**
 * Neither piece reads `publicId`, so rows that come without one can be shown too.
 */
type ShownPage = Omit<GalleryCandidate, 'publicId'>;

/** The page as visitors see it opens in a tab of its own. */
export function PageThumb({ page }: { page: ShownPage }): ReactNode {
  return (
    <a className="fd-picture" href={page.url} target="_blank" rel="noopener" aria-label={`Open ${page.title}`}>
      <PagePicture item={page} />
    </a>
  );
}

/**
 * The title is repeated as a tooltip.
 */
export function PageNames({ page: { title, handle } }: { page: ShownPage }): ReactNode {
  return (
    <div className="sgl-names">
      <strong dir="auto" title={title}>
        {title}
      </strong>
      <small>{handleOf(handle)}</small>
    </div>
  );
}

const handleOf = (slug: string): string => `@${slug}`;
