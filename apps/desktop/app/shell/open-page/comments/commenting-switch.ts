// Whether people may comment on the open page: inside the workspace, and where it is published.
import type { CommentingSwitches } from '#shared/service/publishing.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { ask } from '../../../core/service/ask.ts';
import { createStore } from '../../../core/store.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { openFile } from '../open-file.ts';
import { commentsShown } from './comments-shown.ts';

export const commentingSwitches = createStore<CommentingSwitches>({
  commentsWorkspaceEnabled: true,
  commentsPublishedEnabled: true,
});

/** Shows the choice at once, and the old one again, with a word about it, when it can't be kept. */
export async function onSetCommentToggle(kind: 'workspace' | 'published', isOn: boolean): Promise<void> {
  const filePath = openFile.get()?.filePath;
  if (!filePath) return;
  const name = kind === 'workspace' ? 'commentsWorkspaceEnabled' : 'commentsPublishedEnabled';
  const before = commentingSwitches.get()[name];
  const isStillOpen = () => openFile.get()?.filePath === filePath;
  const choose = (change: Partial<CommentingSwitches>) => {
    if (isStillOpen()) commentingSwitches.update((now) => ({ ...now, ...change }));
  };
  choose({ [name]: isOn });
  try {
    const answer = await ask('PATCH /pages/by-file-path/commenting', {}, { body: { filePath, [name]: isOn } });
    const told = Object.entries(answer ?? {}).filter(
      ([key, value]) => SWITCHES.includes(key) && typeof value === 'boolean',
    );
    choose(Object.fromEntries(told));
  } catch {
    choose({ [name]: before });
    showToast(t('activity.notKept'), { kind: 'error' });
    return;
  }
  // The page's comments are read anew. The page itself stays as it is, and whoever writes in it where they are.
  if (isStillOpen()) toEditorFrame('comment:set-panel-open', commentsShown.get());
}

const SWITCHES = ['commentsWorkspaceEnabled', 'commentsPublishedEnabled'];
