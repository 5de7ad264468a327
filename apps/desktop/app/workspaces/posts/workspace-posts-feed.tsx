// The message board of a workspace: short posts from its members, with the pinned ones on top.

import { type ReactNode, useCallback, useEffect, useMemo, useState } from 'react';
import type { WorkspacePost } from '#shared/service/posts.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { useHandOff } from '../../core/kit/movement/hand-off.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { FEED_HANDOFF, FeedPageSkeleton } from '../../core/kit/skeletons/posts-skeletons.tsx';
import { useNow } from '../../core/kit/use-now.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { workspaceRights } from '../rights.ts';
import { PostCard } from './post-card.tsx';
import { PostComposer } from './post-composer.tsx';
import { deletePost, loadPosts, pinPost } from './post-requests.ts';
import './posts.css';

/**
 * Shows a workspace's posts and keeps them in one state value: the list itself, 'loading' or
 * 'failed'. An effect fetches whenever that value is 'loading', so the retry button, and a post
 * written while the list had failed, only need to set it back to start a fresh load. Pins and
 * deletions are sent first and then applied to the list in memory, without another fetch. New
 * posts and pin changes pass through inOrder, so the list stays sorted. What a person can do to a
 * post comes from workspaceRights.
 */
const MINUTE_MS = 60_000;

export function WorkspacePostsFeed({ workspace }: { workspace: WorkspaceSummary }): ReactNode {
  const { id } = workspace;
  const { t } = useTranslation();
  const viewerId = useStore(session, ({ user }) => user?.id);
  const rights = useMemo(() => workspaceRights(workspace), [workspace]);
  // As 'failed' is a string with a length of 6, the check for an empty list further down can't
  // mistake a failed load for a board without posts.
  const [posts, setPosts] = useState<readonly WorkspacePost[] | 'loading' | 'failed'>('loading');
  // Edits the list only if there is one: while the state is 'loading' or 'failed' it stays as it
  // is, and the callers needn't check. It reads the state at the moment of the change, so two
  // requests that end close together don't undo each other.
  const change = useCallback(
    (how: (posts: readonly WorkspacePost[]) => readonly WorkspacePost[]) =>
      setPosts((now) => (typeof now === 'string' ? now : how(now))),
    [],
  );
  const now = useNow(MINUTE_MS);
  useHandOff(FEED_HANDOFF);
  // Setting the list or 'failed' ends the loading state, so this doesn't fetch in a loop. The
  // cleanup makes an answer that comes after the feed is gone count for nothing.
  useEffect(() => {
    if (posts !== 'loading') return;
    let isShown = true;
    loadPosts(id).then(
      (found) => isShown && setPosts(found),
      () => isShown && setPosts('failed'),
    );
    return () => {
      isShown = false;
    };
  }, [id, posts]);

  const onPin = useCallback(
    async ({ id: post, pinned }: WorkspacePost) => {
      try {
        await pinPost(post, !pinned);
        // Reached only when pinPost succeeded; after a failure the card stays where it was. An
        // unpinned post sends true, gets pinned: true here, and inOrder moves it up among the
        // pinned ones.
        change((all) => inOrder(all.map((one) => (one.id === post ? { ...one, pinned: !pinned } : one))));
      } catch {
        showToast(t('workspacePosts.error.pinFailed'), { kind: 'error' });
      }
    },
    [change, t],
  );
  const onDelete = useCallback(
    async ({ id: post }: WorkspacePost) => {
      const asked = { danger: true, confirmLabel: t('workspacePosts.delete'), testId: 'delete-post' };
      if (!(await showConfirmOverlay(t('workspacePosts.deleteAsk'), asked))) return;
      try {
        await deletePost(post);
        change((all) => all.filter((one) => one.id !== post));
      } catch {
        showToast(t('workspacePosts.error.deleteFailed'), { kind: 'error' });
      }
    },
    [change, t],
  );

  if (posts === 'loading') return <FeedPageSkeleton />;
  // With runPosts any post can be deleted, with post alone only one's own. An EDITOR of a hosted
  // workspace thus gets the control on their own cards, an ADMIN on all of them.
  const mayDelete = ({ author }: WorkspacePost) => rights.runPosts || (rights.post && author.id === viewerId);
  return (
    <div className="pf" data-testid="posts">
      <div className="pf-col">
        <header className="pf-head">
          <h1>{t('workspacePosts.title')}</h1>
          <p>{t('workspacePosts.subtitle')}</p>
        </header>
        {rights.post && (
          <PostComposer
            workspace={workspace}
            onPosted={(post) =>
              setPosts((now) => (typeof now === 'string' ? 'loading' : inOrder([post, ...now])))
            }
          />
        )}
        {posts === 'failed' && (
          <EmptyNote
            role="alert"
            className="pf-empty"
            action={
              <Button look="outline" onClick={() => setPosts('loading')}>
                {t('common.retry')}
              </Button>
            }
          >
            {t('workspacePosts.failed')}
          </EmptyNote>
        )}
        {posts.length === 0 && (
          <EmptyNote className="pf-empty" title={t('workspacePosts.empty')}>
            {t(rights.post ? 'workspacePosts.emptyWrite' : 'workspacePosts.emptyRead')}
          </EmptyNote>
        )}
        {posts !== 'failed' &&
          posts.map((post) => (
            <PostCard
              key={post.id}
              post={post}
              viewerId={viewerId}
              now={now}
              onPin={rights.runPosts ? onPin : undefined}
              onDelete={mayDelete(post) ? onDelete : undefined}
            />
          ))}
      </div>
    </div>
  );
}

/** Pinned ones first, each kind from the newest to the oldest. */
export function inOrder(posts: readonly WorkspacePost[]): WorkspacePost[] {
  // A date that can't be parsed gives NaN, which would make the comparison below meaningless. As 0
  // it counts as 1970 and sinks to the end of its kind.
  const age = ({ createdAt }: WorkspacePost) => Date.parse(createdAt) || 0;
  // Sorts a copy, since sort works in place and the list given may be the React state. If only a
  // is pinned, 0 - 1 = -1 puts it first; if both or neither are, the 0 lets the dates decide.
  return [...posts].sort((a, b) => Number(b.pinned) - Number(a.pinned) || age(b) - age(a));
}
