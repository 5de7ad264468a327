// Where a post is written.
import { ImagePlus, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import type { WorkspacePost } from '#shared/service/posts.ts';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { chooseFiles } from '../../core/host/choose-files.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { MentionInput } from './mention-input.tsx';
import { addMedia, canSend, changePost, EMPTY_POST, postDrafts, recallPost, sendPost } from './post-drafts.ts';
import { Avatar, MediaTile } from './post-pieces.tsx';
import { loadMembers } from './post-requests.ts';

/**
 * Lets the person write a post for one workspace and send it. The draft lives in the postDrafts
 * store under the workspace's id, not in this component: typing, picking a mention and removing
 * media go through changePost, and the store hands the new draft back for drawing. Sending, by
 * button or by keys, goes through sendPost. While a post is on its way the field is read-only and
 * the media buttons are disabled.
 */
export function PostComposer(props: {
  workspace: WorkspaceSummary;
  /**
   * Gets the post as the service returned it, after the draft was emptied. It isn't called when
   * sending failed or there was nothing to send.
   */
  onPosted(post: WorkspacePost): void;
}): ReactNode {
  const { workspace, onPosted } = props;
  const { id } = workspace;
  const { t } = useTranslation();
  // Without a draft this gives the one shared EMPTY_POST; an object literal here would be a
  // different value at each call.
  const draft = useStore(postDrafts, (all) => all.get(id) ?? EMPTY_POST);
  // The recall below depends on the user's id because the storage key contains it. It is a layout
  // effect, so a kept text is looked up before the browser paints an empty field.
  const user = useStore(session, (now) => now.user);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each person has their own.
  useLayoutEffect(() => recallPost(id), [id, user?.id]);
  // Stays empty until the answer comes, and also when it fails, since loadMembers then gives an
  // empty list.
  const [members, setMembers] = useState<readonly WorkspaceMember[]>([]);
  // The void matters: React would take a returned promise for a clean-up function.
  useEffect(() => void loadMembers(id).then(setMembers), [id]);

  // Needs no check of its own. sendPost reads the draft from the store when called and gives null
  // if it can't be sent, so a second press during the first sends nothing.
  const send = async (): Promise<void> => {
    const post = await sendPost(workspace);
    if (post) onPosted(post);
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    // Enter alone is left to the field; only with Ctrl or Cmd does it send.
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    void send();
  };
  // canSend is false while posting, so the last button asks for isPosting first: it then shows as
  // busy, not as disabled.
  return (
    <div className="pf-card pf-composer" data-testid="post-composer">
      <div className="pf-who">
        {user && <Avatar person={user} size={34} />}
        <MentionInput
          className="pf-field"
          dir="auto"
          rows={2}
          aria-label={t('workspacePosts.placeholder')}
          placeholder={t('workspacePosts.placeholder')}
          readOnly={draft.isPosting}
          value={draft.body}
          members={members.filter((member) => member.id !== user?.id)}
          onChange={(body) => changePost(id, () => ({ body }))}
          onMention={(mention) => changePost(id, ({ mentions }) => ({ mentions: [...mentions, mention] }))}
          onKeyDown={onKeyDown}
        />
      </div>
      {draft.media.length > 0 && (
        <ul className="pf-media">
          {draft.media.map((media) => (
            <li key={media.key}>
              <MediaTile media={media} />
              <IconButton
                label={t('workspacePosts.removeMedia')}
                disabled={draft.isPosting}
                onClick={() =>
                  changePost(id, (now) => ({ media: now.media.filter(({ key }) => key !== media.key) }))
                }
              >
                <X size={16} />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <div className="pf-tools">
        <Button
          busy={draft.isUploading}
          disabled={draft.isPosting}
          onClick={async () =>
            addMedia(workspace, await chooseFiles({ accept: 'image/*,video/*', multiple: true }))
          }
        >
          {!draft.isUploading && <ImagePlus size={17} aria-hidden="true" />}
          {t(draft.isUploading ? 'workspacePosts.uploading' : 'workspacePosts.addMedia')}
        </Button>
        <Button
          look="primary"
          busy={draft.isPosting}
          disabled={!draft.isPosting && !canSend(draft)}
          onClick={() => void send()}
        >
          {t('workspacePosts.post')}
        </Button>
      </div>
    </div>
  );
}
