// Faces, roles and pictures, as posts show them.
import type { ReactNode } from 'react';
import { mediaRawUrl } from '#shared/files/media-address.ts';
import type { PostMedia } from '#shared/service/posts.ts';
import { useViewerFace, withLiveFace } from '../../core/account/viewer-face.ts';
import { quietAvatarColor, UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { apiResourceUrl } from '../../core/service/api-address.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { roleLabel } from './post-words.ts';

/**
 * Draws the small parts that the card and the composer are built from: a face, a role and one
 * picture or video. All fields of a person are optional, so a post's author and the signed-in user
 * both fit.
 */
interface Author {
  id?: string;
  displayName?: string | null;
  avatarUrl?: string | null;
}

/** The name stands beside it. */
export function Avatar({ person, size = 36 }: { person: Author; size?: number }): ReactNode {
  const { displayName, avatarUrl } = withLiveFace(person, useViewerFace());
  // The colour hangs on the stored id, not on the live name, so a new name doesn't change it. An
  // empty id falls through to the name.
  const color = quietAvatarColor(person.id || person.displayName || 'anon');
  return <UserAvatar decorative name={displayName} avatarUrl={avatarUrl} size={size} color={color} />;
}

export function RolePill({ role }: { role: string | null | undefined }): ReactNode {
  const { t } = useTranslation();
  // Null for a missing or unknown role, and then nothing is drawn; past that check the role is
  // surely a string.
  const label = roleLabel(role);
  return (
    label && (
      <span className="ds-role" data-role={role!.toLowerCase()}>
        {t(label)}
      </span>
    )
  );
}

export function MediaTile({ media, label = '' }: { media: PostMedia; label?: string }): ReactNode {
  const address = apiResourceUrl(mediaRawUrl(media.key));
  // Without a label, as in the composer, the empty alt marks the picture as decorative.
  if (media.mediaType === 'image') return <img src={address} alt={label} loading="lazy" />;
  // biome-ignore lint/a11y/useMediaCaption: people's own films have none.
  return <video src={address} aria-label={label || undefined} controls preload="metadata" />;
}
