// Which pictures stand for what a chat has made, and which of them have yet to be taken.
import type { ChatArtifact } from '#shared/chat/chat-thread.ts';
import { isPage, specForName } from '#shared/files/file-kind.ts';

/** What the pictures need to know of a card. A build that is still under way carries `build`. */
export type PicturedArtifact = Pick<
  ChatArtifact,
  'id' | 'kind' | 'mimeType' | 'path' | 'openPath' | 'thumbnailUrl'
> & { build?: unknown };

export type ChatTilePicture = { kind: 'thumbnail'; url: string } | { kind: 'file'; path: string };

export interface CaptureChoice {
  /** The paths that were tried before, with or without success. */
  attempted: ReadonlySet<string>;
  /** The ids of what is being built right now. */
  building: ReadonlySet<string>;
  max?: number;
}

export const CHAT_THUMBS_PER_RUN = 6;

/** The paths of the pages to take pictures of now, the newest first. */
export function chatThumbsToCapture(
  artifacts: readonly PicturedArtifact[],
  { attempted, building, max = CHAT_THUMBS_PER_RUN }: CaptureChoice,
): string[] {
  const chosen = new Set<string>();
  for (const artifact of artifacts.toReversed()) {
    if (chosen.size >= max) break;
    const path = chatThumbPath(artifact);
    if (!path || artifact.thumbnailUrl || artifact.build || building.has(artifact.id)) continue;
    if (!attempted.has(path)) chosen.add(path);
  }
  return [...chosen];
}

/** The page whose picture can be taken for this card: one that the chat has made, not one that somebody attached. */
export function chatThumbPath({ kind, path, openPath }: PicturedArtifact): string | null {
  if (kind === 'upload') return null;
  const page = kind === 'page' && openPath ? openPath : path;
  return isPage(page) ? page : null;
}

/** What the card's tile shows: the picture that was taken, else the file itself where that is a picture. */
export function chatTilePicture({
  kind,
  mimeType,
  path,
  openPath,
  thumbnailUrl,
}: PicturedArtifact): ChatTilePicture | null {
  if (thumbnailUrl) return { kind: 'thumbnail', url: thumbnailUrl };
  const shown = kind === 'page' ? openPath : path;
  if (!shown) return null;
  const isPicture = (kind !== 'page' && mimeType.startsWith('image/')) || specForName(shown).kind === 'image';
  return isPicture ? { kind: 'file', path: shown } : null;
}
