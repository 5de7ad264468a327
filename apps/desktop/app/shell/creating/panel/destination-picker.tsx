// The place that Vyr puts something new in. A press on it opens the workspace's folders beside it, to choose another one.
import { ChevronDown, Folder } from 'lucide-react';
import { type ReactNode, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { leafOf } from '#shared/files/drive-path.ts';
import { useDialogA11y } from '../../../core/kit/dialogs/dialog-a11y.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { FolderPicker } from '../../../drive/files/move/folder-picker.tsx';
import { withoutPageFolders } from '../../../drive/model/page-folder.ts';
import { availableFolderTree } from '../../files/new-item/item-destinations.ts';
import { accessibleFolders } from '../../files/tree/accessible-folders.ts';
import { folderTree } from '../../files/tree/folder-tree.ts';
import { type PickerBox, pickerBox, WIDTH } from './picker-box.ts';

interface DestinationPickerProps {
  folderPath: string;
  onPick(folderPath: string): void;
}

/**
 * Holds no choice of its own: the folder comes in as `folderPath` and a new one goes out through
 * `onPick`. The only state is the box, which is both the position of the folders and the sign that
 * they are open.
 */
export function DestinationPicker({ folderPath, onPick }: DestinationPickerProps): ReactNode {
  const { t } = useTranslation();
  // The slug doubles as the path of the workspace's root, and is compared with `folderPath` below.
  const slug = useStore(activeWorkspace, (workspace) => workspace?.slug ?? '');
  const rootLabel = useShownWorkspaceName(useStore(activeWorkspace, (workspace) => workspace?.name ?? ''));
  const anchor = useRef<HTMLButtonElement>(null);
  // Null means closed. The position is measured from the button at the press that opens the
  // folders, and stays as it is until they are opened anew.
  const [box, setBox] = useState<PickerBox | null>(null);
  const close = () => setBox(null);
  const name = folderPath === slug ? rootLabel : leafOf(folderPath);
  return (
    <>
      <button
        ref={anchor}
        type="button"
        className="vp-place"
        data-testid="destination"
        aria-haspopup="dialog"
        aria-expanded={box !== null}
        onClick={() => setBox(box ? null : pickerBox(anchor.current!.getBoundingClientRect(), window))}
      >
        <Folder size={15} aria-hidden="true" />
        <span>{t('aiPanel.place.new', { name })}</span>
        <ChevronDown size={14} aria-hidden="true" />
      </button>
      {box && (
        <Folders
          box={box}
          rootLabel={rootLabel}
          close={close}
          value={folderPath === slug ? null : folderPath}
          onPick={(place) => {
            // The folder list says null for the root, the panel says the slug. This turns one into
            // the other, just as `value` does on the way in: with the slug "ws", null becomes "ws"
            // and "ws/Plan" stays.
            onPick(place ?? slug);
            close();
          }}
        />
      )}
    </>
  );
}

interface FoldersProps {
  box: PickerBox;
  rootLabel: string;
  /**
   * The chosen folder, or null for the workspace's root.
   */
  value: string | null;
  onPick(place: string | null): void;
  close(): void;
}

function Folders({ box, rootLabel, value, onPick, close }: FoldersProps): ReactNode {
  const { t } = useTranslation();
  const folders = useStore(folderTree, (tree) => tree.folders);
  // Page folders are taken out before the tree is built from what is accessible. It is built again
  // when the store's folders change, not on each render.
  const tree = useMemo(
    () => availableFolderTree(withoutPageFolders(folders), accessibleFolders().flat),
    [folders],
  );
  const frame = useRef<HTMLDivElement>(null);
  useDialogA11y(frame, { onClose: close });
  // Rendered into the body, so the panel's own box can't clip it. Only a press on the veil itself
  // closes: one inside the frame has another target, though it bubbles up here.
  return createPortal(
    <div className="vp-veil" onPointerDown={(event) => event.target === event.currentTarget && close()}>
      <div
        ref={frame}
        className="vp-folders"
        role="dialog"
        aria-modal="true"
        aria-label={t('aiPanel.where')}
        style={{ ...box, width: WIDTH }}
      >
        <FolderPicker
          tree={tree}
          rootLabel={rootLabel}
          value={value}
          onPick={onPick}
          confirmVerb={t('aiPanel.here')}
          onCancel={close}
        />
      </div>
    </div>,
    document.body,
  );
}
