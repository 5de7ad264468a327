// What the posts ask of the service, and the way of pictures and videos into the workspace.
import { type NewPost, POSTS_MEDIA, type PostMedia, type WorkspacePost } from '#shared/service/posts.ts';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { sentOnce } from '#shared/values/sent-once.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { uploadMediaAuto } from '../../drive/uploads/media-upload.ts';

/**
 * Asks the service for posts and members, changes posts, and uploads media. Reading, creating,
 * pinning and deleting let a failure reach the caller, while loadMembers and uploadPostMedia deal
 * with it here. Media goes up first: the entries that uploadPostMedia returns are what a later
 * createPost sends along.
 */
const log = createLogger('WorkspacePosts');

/** Pinned ones first, then the newest. */
export function loadPosts(workspaceId: string): Promise<WorkspacePost[]> {
  return ask('GET /posts', {}, { query: { workspaceId } });
}

/** Nobody can be mentioned when they can't be read. */
export async function loadMembers(workspaceId: string): Promise<WorkspaceMember[]> {
  return ask('GET /workspaces/:workspace/members', { workspace: workspaceId }).catch(() => []);
}

export function createPost(post: NewPost): Promise<WorkspacePost> {
  // The id comes from once and is set after the spread, so it wins over an id in the post.
  return once(post, (id) => ask('POST /posts', {}, { body: { ...post, id }, noRetry: true }));
}

const once = sentOnce();

export async function pinPost(id: string, pinned: boolean): Promise<void> {
  await ask('PATCH /posts/:post', { post: id }, { body: { pinned } });
}

export async function deletePost(id: string): Promise<void> {
  await ask('DELETE /posts/:post', { post: id });
}

/** One after the other. Those that fail are told and left out. */
export async function uploadPostMedia(workspaceSlug: string, files: readonly File[]): Promise<PostMedia[]> {
  const stored: PostMedia[] = [];
  // The place also counts files that are skipped. It keeps the paths of two files with the same
  // name apart, even within one millisecond.
  for (const [place, file] of files.entries()) {
    const { type: mimeType, name } = file;
    // A file whose type is empty is skipped here as well, without a notice.
    if (!/^(?:image|video)\//.test(mimeType)) continue;
    // Each run of other characters becomes one underscore: "Quai à l’aube.png" turns into
    // "Quai_l_aube.png".
    const safeName = name.replace(/[^\w.-]+/g, '_');
    const wanted = `${workspaceSlug}/${POSTS_MEDIA}/${Date.now()}-${place}-${safeName}`;
    try {
      // When the answer names no key, the path that was asked for serves as the key.
      const { key } = await uploadMediaAuto(file, wanted, mimeType);
      stored.push({
        key: key || wanted,
        mimeType,
        mediaType: mimeType.startsWith('video/') ? 'video' : 'image',
      });
    } catch (error) {
      log.warn('[posts-upload] one file failed', (error as Error).message);
      showToast(t('workspacePosts.error.uploadOne', { name }), { kind: 'error' });
    }
  }
  // In the order of the files; empty, not an error, when every upload failed.
  return stored;
}
