// The post that somebody is writing in each workspace. It stays on their device, whatever else they look at or close, until
// they send it or sign out.
import type { Mention, PostMedia, WorkspacePost } from '#shared/service/posts.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { POST_WORDS_KEY } from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { activeMentions } from './mentions.ts';
import { createPost, uploadPostMedia } from './post-requests.ts';

export interface PostDraft {
  body: string;
  media: readonly PostMedia[];
  /** All that were picked, also those that were deleted again. */
  mentions: readonly Mention[];
  isUploading: boolean;
  /** Nothing can be changed meanwhile. */
  isPosting: boolean;
}

type Place = Pick<WorkspaceSummary, 'id' | 'slug'>;

export const EMPTY_POST: PostDraft = {
  body: '',
  media: [],
  mentions: [],
  isUploading: false,
  isPosting: false,
};

/** By the workspace's id. */
export const postDrafts = createStore<ReadonlyMap<string, PostDraft>>(new Map());

const log = createLogger('WorkspacePosts');

let wasSignedIn = session.get().user !== null;
session.subscribe(() => {
  const isSignedIn = session.get().user !== null;
  if (wasSignedIn && !isSignedIn) postDrafts.set(new Map());
  wasSignedIn = isSignedIn;
});

/** Brings back what the person had begun when the window was closed, or their session ended. */
export function recallPost(id: string): void {
  const now = postDrafts.get().get(id) ?? EMPTY_POST;
  if (now.body || now.media.length > 0) return;
  try {
    const kept = JSON.parse(localStorage.getItem(keyOf(id)) ?? 'null') ?? keptInTab(id);
    if (kept) changePost(id, () => kept);
  } catch {
    // It can't be read.
  }
}

const TAB_KEY = 'lx_post_drafts';

/** Before the program was updated, the tab alone had the posts that were begun in it. Each is taken from there once. */
function keptInTab(id: string): Partial<PostDraft> | undefined {
  const all = new Map<string, Partial<PostDraft>>(JSON.parse(sessionStorage.getItem(TAB_KEY) ?? '[]'));
  const draft = all.get(id);
  if (all.delete(id)) sessionStorage.setItem(TAB_KEY, JSON.stringify([...all]));
  return draft;
}

function keep(id: string, { body, media, mentions }: PostDraft): void {
  try {
    if (body.trim() || media.length > 0)
      localStorage.setItem(keyOf(id), JSON.stringify({ body, media, mentions }));
    else localStorage.removeItem(keyOf(id));
  } catch {
    // The field still has it.
  }
}

function keyOf(id: string): string {
  return `${POST_WORDS_KEY}${session.get().user?.id ?? ''}:${id}`;
}

export function changePost(id: string, change: (draft: PostDraft) => Partial<PostDraft>): void {
  const before = postDrafts.get().get(id) ?? EMPTY_POST;
  const draft = { ...before, ...change(before) };
  postDrafts.update((all) => new Map(all).set(id, draft));
  keep(id, draft);
}

export async function addMedia({ id, slug }: Place, files: readonly File[]): Promise<void> {
  if (files.length === 0) return;
  if (!slug || typeof window.veskarune?.invoke !== 'function') {
    showToast(t('workspacePosts.error.uploadUnavailable'), { kind: 'error' });
    return;
  }
  changePost(id, () => ({ isUploading: true }));
  let stored: PostMedia[] = [];
  try {
    stored = await uploadPostMedia(slug, files);
  } finally {
    changePost(id, ({ media }) => ({ isUploading: false, media: [...media, ...stored] }));
  }
}

export function canSend({ body, media, isUploading, isPosting }: PostDraft): boolean {
  return (body.trim() !== '' || media.length > 0) && !isUploading && !isPosting;
}

/** Null when nothing was sent: the draft then stays as it is. */
export async function sendPost({ id }: Place): Promise<WorkspacePost | null> {
  const draft = postDrafts.get().get(id) ?? EMPTY_POST;
  if (!canSend(draft)) return null;
  const body = draft.body.trim();
  const mentions = activeMentions(draft.mentions, body);
  changePost(id, () => ({ isPosting: true }));
  try {
    const post = await createPost({
      workspaceId: id,
      body,
      ...(draft.media.length > 0 && { mediaRefs: draft.media }),
      ...(mentions.length > 0 && { mentions }),
    });
    changePost(id, () => EMPTY_POST);
    return post;
  } catch (error) {
    const status = error instanceof ApiError ? error.status : 0;
    log.warn('[posts-create] failed', status);
    const text = status === 403 ? 'workspacePosts.error.postForbidden' : 'workspacePosts.error.postFailed';
    showToast(t(text), { kind: 'error' });
    changePost(id, () => ({ isPosting: false }));
    return null;
  }
}
