// Shows the dialog for a new item while it is open, with the folders of the active workspace, and makes what the
// person chose.
import { type ReactNode, useMemo } from 'react';
import { tidyPath } from '#shared/files/drive-path.ts';
import { withoutPageFolders } from '../../../drive/model/page-folder.ts';
import { closeOverlay, openOverlay, openOverlays } from '../../place/open-overlays.ts';
import { useStore } from '../../store.ts';
import { activeWorkspace } from '../../workspaces/active-workspace.ts';
import { handleCreateFolder } from '../create-folder.ts';
import { accessibleFolders } from '../tree/accessible-folders.ts';
import { folderTree } from '../tree/folder-tree.ts';
import { availableFolderTree, folderOptions, parentAccessScope } from './item-destinations.ts';
import { NewItemOverlay } from './new-item-overlay.tsx';

export interface NewItemRequest {
  type: string;
  targetFolder: string;
  initialName?: string;
}

export function askForNewItem(request: NewItemRequest): void {
  openOverlay('newItem', request);
}

interface NewItemHostProps {
  /** Makes a page of the chosen name. */
  onCreatePage(folder: string, name: string): Promise<unknown>;
}

export function NewItemHost({ onCreatePage }: NewItemHostProps): ReactNode {
  const request = useStore(openOverlays, (open) => open.get('newItem')) as NewItemRequest | undefined;
  return request ? <OpenNewItem request={request} onCreatePage={onCreatePage} /> : null;
}

function OpenNewItem({ request, onCreatePage }: NewItemHostProps & { request: NewItemRequest }): ReactNode {
  const workspace = useStore(activeWorkspace);
  const { folders } = useStore(folderTree);
  const { flat } = accessibleFolders();
  const places = useMemo(() => withoutPageFolders(folders), [folders]);
  const slug = workspace?.slug ?? '';
  const label = workspace?.name ?? slug;
  const close = (): void => closeOverlay('newItem');
  return (
    <NewItemOverlay
      {...request}
      workspaceKind={workspace?.kind ?? 'PERSONAL'}
      workspaceRootLabel={label}
      workspaceSlug={slug}
      availableFolderTree={availableFolderTree(places, flat)}
      folderOptions={folderOptions(workspace && { slug, label }, places)}
      parentAccessScope={parentAccessScope(request.targetFolder, flat)}
      onClose={close}
      onSubmit={async (name, _prompt, _template, scope, chosen) => {
        const folder = tidyPath(chosen ?? request.targetFolder) || slug;
        const isTop = !folder.includes('/');
        const made =
          request.type === 'folder'
            ? await handleCreateFolder(folder, name, isTop ? { accessScope: scope } : {})
            : await onCreatePage(folder, name);
        if (made) close();
      }}
    />
  );
}
