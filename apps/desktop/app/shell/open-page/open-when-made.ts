// A page that takes a while to make opens where it was asked for. Whoever has gone on to something else meanwhile isn't
// interrupted: they are told, and open it when they like.
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { displayNameOf } from '../files/item-name.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { newPageAhead, openNewPage } from './written-ahead.ts';

/** Call it when the page is asked for, and what it answers when the page is there. */
export function openWhenMade(
  open: (path: string) => unknown = (path) => handleOpenFilePath(path, { explicit: true }),
): (path: string) => Promise<void> {
  const isStillHere = staysHere();
  return async (path) => {
    if (!isStillHere()) {
      offerPage(path);
      return;
    }
    openNewPage(path);
    await open(path);
  };
}

/** What it answers tells whether the person is still where they are now, and has asked for no new page since. */
export function staysHere(): () => boolean {
  const [asked, ahead] = [whereabouts(), newPageAhead()];
  return () => whereabouts() === asked && newPageAhead() === ahead;
}

export function offerPage(path: string): void {
  offer(displayNameOf(path), () => handleOpenFilePath(path, { explicit: true }));
}

export function offerFolder(path: string, open: () => unknown): void {
  offer(displayNameOf(path, true), open);
}

function offer(name: string, open: () => unknown): void {
  showToast(t('genStream.ready', { name }), {
    kind: 'success',
    // It may have taken minutes, and the person be away from the window.
    durationMs: Number.POSITIVE_INFINITY,
    action: { label: t('genStream.open'), onClick: () => void open() },
  });
}

/** A guest who signs up on the way is still where they were, though their workspace has another address. */
function whereabouts(): string {
  const place = location.pathname.replace(/^\/app\/[^/]*/, '');
  return `${openFile.get()?.opening ?? ''} ${activeWorkspace.get()?.id ?? ''} ${place}`;
}
