// A page that takes a while to make opens where it was asked for. Whoever has gone on to something else meanwhile isn't
// interrupted: they are told, and open it when they like.
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { displayNameOf } from '../files/item-name.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';

/** Call it when the page is asked for, and what it answers when the page is there. */
export function openWhenMade(
  open: (path: string) => unknown = (path) => handleOpenFilePath(path, { explicit: true }),
): (path: string) => Promise<void> {
  const asked = whereabouts();
  return async (path) => {
    if (whereabouts() === asked) await open(path);
    else offerPage(path);
  };
}

export function offerPage(path: string): void {
  showToast(t('genStream.ready', { name: displayNameOf(path) }), {
    kind: 'success',
    action: { label: t('genStream.open'), onClick: () => void handleOpenFilePath(path, { explicit: true }) },
  });
}

function whereabouts(): string {
  return `${openFile.get()?.opening ?? ''} ${location.pathname}`;
}
