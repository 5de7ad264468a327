// Whether people may comment on the open page: inside the workspace, and where it is published.
import type { CommentingSwitches } from '#shared/service/publishing.ts';
import { ask } from '../../../core/service/ask.ts';
import { createStore } from '../../../core/store.ts';
import { openFile } from '../open-file.ts';
import { pageViewer } from '../page-viewer.ts';
import { flushPendingSave } from '../saving/flush-save.ts';

export const commentingSwitches = createStore<CommentingSwitches>({
  commentsWorkspaceEnabled: true,
  commentsPublishedEnabled: true,
});

/** Shows the choice at once, and the old one again when the service refuses it. */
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
    return;
  }
  // The page is loaded again to show the new state; what can't be saved stays on screen instead.
  if ((await flushPendingSave({ frameGoes: true })) && isStillOpen()) pageViewer.current?.reload();
}

const SWITCHES = ['commentsWorkspaceEnabled', 'commentsPublishedEnabled'];
