// One post, with what the person may do about it.
import { Ellipsis, Pin, PinOff, Trash2 } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import type { WorkspacePost } from '#shared/service/posts.ts';
import { useViewerFace, withLiveFace } from '../../core/account/viewer-face.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { renderBodyHtml } from './post-html.ts';
import { Avatar, MediaTile, RolePill } from './post-pieces.tsx';
import { relativeTime } from './post-words.ts';

/**
 * Draws one post as a card: its author with role, age and pinned mark, then the text as HTML, then
 * its pictures and videos. Which handlers the parent passes decides which menu rows there are, and
 * without a row there is no menu button either. The card changes nothing itself: a chosen row
 * hands the whole post back to the parent. The age is reckoned from the now that is passed in, not
 * from a clock of the card's own.
 */
interface PostCardProps {
  post: WorkspacePost;
  viewerId: string | undefined;
  now: number;
  /** Left out for whoever may not. */
  onPin?(post: WorkspacePost): void;
  onDelete?(post: WorkspacePost): void;
}

/**
 * The memo compares props one by one, so a render of the parent skips this card only while post,
 * now and both handlers are the same values as before. An inline arrow for onPin would draw every
 * card again.
 */
export const PostCard = memo(function PostCard(props: PostCardProps): ReactNode {
  const { post, viewerId, now, onPin, onDelete } = props;
  const { author, authorRole, body, mentions, media, createdAt, pinned } = post;
  const { t, locale } = useTranslation();
  const menu = useDriveMenu();
  // An empty name falls back to the translated word too, not just a missing one. The media labels
  // below use the same result.
  const name = withLiveFace(author, useViewerFace()).displayName || t('workspacePosts.someone');
  // A missing handler leaves onSelect undefined, and the filter drops that row: with onDelete
  // alone, one row remains.
  const rows = [
    {
      id: 'pin-post',
      label: t(pinned ? 'workspacePosts.unpin' : 'workspacePosts.pin'),
      icon: pinned ? <PinOff size={17} /> : <Pin size={17} />,
      onSelect: onPin && (() => onPin(post)),
    },
    {
      id: 'delete-post',
      label: t('workspacePosts.delete'),
      icon: <Trash2 size={17} />,
      danger: true,
      onSelect: onDelete && (() => onDelete(post)),
    },
  ].filter(({ onSelect }) => onSelect);
  // False becomes undefined for the data attributes, because React would write
  // data-pinned="false", which a selector for the mere attribute still matches.
  return (
    <article className="pf-card pf-post" data-testid="post" data-pinned={pinned || undefined}>
      <header className="pf-who">
        <Avatar person={author} />
        <div className="pf-author">
          <strong dir="auto">{name}</strong>
          <RolePill role={authorRole} />
          <time dateTime={createdAt} title={formatDateTime(createdAt, locale)}>
            {relativeTime(createdAt, t, now)}
          </time>
          {pinned && (
            <span className="pf-pin">
              <Pin size={13} aria-hidden="true" />
              {t('workspacePosts.pinned')}
            </span>
          )}
        </div>
        {rows.length > 0 && (
          <IconButton
            label={t('workspacePosts.menu')}
            aria-haspopup="menu"
            aria-expanded={menu.isOpen}
            onClick={({ currentTarget: el }) =>
              menu.openAt(rows, { el, align: 'right' }, t('workspacePosts.menu'))
            }
          >
            <Ellipsis size={18} />
          </IconButton>
        )}
      </header>
      {body && (
        <p
          className="pf-body"
          dir="auto"
          // biome-ignore lint/security/noDangerouslySetInnerHtml: all that its author wrote is escaped.
          dangerouslySetInnerHTML={{ __html: renderBodyHtml(body, mentions, viewerId) }}
        />
      )}
      {media.length > 0 && (
        <ul className="pf-media" data-single={media.length === 1 || undefined}>
          {media.map((one) => (
            <li key={one.key}>
              <MediaTile
                media={one}
                label={t(one.mediaType === 'video' ? 'workspacePosts.videoBy' : 'workspacePosts.pictureBy', {
                  name,
                })}
              />
            </li>
          ))}
        </ul>
      )}
      {menu.node}
    </article>
  );
});
