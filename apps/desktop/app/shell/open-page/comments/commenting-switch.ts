// Whether people may comment on the open page: inside the workspace, and where it is published.
import { apiFetch } from '../../../core/service/api-client.ts';
import { createStore } from '../../../core/store.ts';
import { openFile } from '../open-file.ts';
import { pageViewer } from '../page-viewer.ts';
import { flushPendingSave } from '../saving/flush-save.ts';

export interface CommentingSwitches {
  commentsWorkspaceEnabled: boolean;
  commentsPublishedEnabled: boolean;
}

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
    const path = '/pages/by-file-path/commenting';
    const answer = await apiFetch<Partial<CommentingSwitches> | null>('PATCH', path, {
      filePath,
      [name]: isOn,
    });
    const told = Object.entries(answer ?? {}).filter(
      ([key, value]) => SWITCHES.includes(key) && typeof value === 'boolean',
    );
    choose(Object.fromEntries(told));
  } catch {
    choose({ [name]: before });
    return;
  }
  // The page is loaded again to show the new state; what can't be saved stays on screen instead.
  if ((await flushPendingSave()) && isStillOpen()) pageViewer.current?.reload();
}

const SWITCHES = ['commentsWorkspaceEnabled', 'commentsPublishedEnabled'];
