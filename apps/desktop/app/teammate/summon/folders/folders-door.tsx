// The door to the person's folders, below the list of threads.
import { Folders } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import '../panel/entries.css';

/**
 * The sheet is rendered only while open, so its module can wait until somebody opens the door.
 */
const FoldersSheet = lazyNamed(() => import('./folders-sheet.tsx'), 'FoldersSheet');

/** Nothing where no folder is read. */
export function FoldersDoor({ env }: SlotProps): ReactNode {
  const { t, host } = env;
  const [isOpen, setOpen] = useState(false);
  // Either one is enough to show the door. The return stands below `useState`, because React needs
  // the same hooks on each render, even if the host's abilities change in between.
  if (!host.caps.shareFolders && !host.mine?.folders) return null;
  return (
    <>
      <button
        type="button"
        className="sm-entry"
        aria-haspopup="dialog"
        data-testid="teammate-tab-shared"
        onClick={() => setOpen(true)}
      >
        <Folders size={16} aria-hidden="true" />
        {t('teammate.folders.title')}
      </button>
      {isOpen && <FoldersSheet env={env} onClose={() => setOpen(false)} />}
    </>
  );
}
