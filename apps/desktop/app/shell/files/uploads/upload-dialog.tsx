// The upload dialog over the folders of the active workspace.
import { type ReactNode, useMemo } from 'react';
import { isHtmlName, isInside, leafOf } from '#shared/files/drive-path.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { closeOverlay } from '../../../core/overlays/open-overlays.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../../core/workspace/workspace-name.ts';
import { withoutPageFolders } from '../../../drive/model/page-folder.ts';
import { type UploadArrival, UploadOverlay } from '../../../drive/uploads/overlay/upload-overlay.tsx';
import { UploadPanel } from '../../../drive/uploads/upload-panel.tsx';
import { handleOpenFilePath } from '../../open-page/open-file-path.ts';
import { availableFolderTree } from '../new-item/item-destinations.ts';
import { accessibleFolders } from '../tree/accessible-folders.ts';
import { folderTree, refreshWorkspaceTree } from '../tree/folder-tree.ts';
import type { UploadRequest } from './ask-for-upload.ts';
import { namesIn } from './names-in.ts';

/** Loaded together: the panel follows the dialog, perhaps without a connection. */
export function UploadScreens({ request }: { request?: UploadRequest }): ReactNode {
  return request ? <UploadDialog request={request} /> : <UploadPanel />;
}

function UploadDialog({ request }: { request: UploadRequest }): ReactNode {
  const { t } = useTranslation();
  const workspace = useStore(activeWorkspace);
  const { folders } = useStore(folderTree);
  const { flat } = accessibleFolders();
  const places = useMemo(() => availableFolderTree(withoutPageFolders(folders), flat), [folders, flat]);
  if (!workspace) return null;
  const { slug, name } = workspace;
  const close = (): void => closeOverlay('upload');
  /** What lands beside the folders is there for everybody in the workspace. */
  const isShared = (folder: string): boolean =>
    folder === slug
      ? (workspace.memberCount ?? 1) > 1
      : !isInside(folder, slug) || folders.some((top) => top.hasOtherMembers && isInside(folder, top.path));

  const tellOfArrival = ({ folderPath, landingPath, isFolder, fileCount }: UploadArrival): void => {
    close();
    refreshWorkspaceTree();
    const isPage = landingPath !== undefined && isHtmlName(landingPath);
    const message =
      !isFolder && fileCount > 1
        ? t('upload.doneMany', { count: fileCount })
        : t('upload.landed', { name: leafOf((!isFolder && landingPath) || folderPath) });
    showToast(message, {
      kind: 'success',
      ...(isPage
        ? {
            action: {
              label: t('upload.open'),
              onClick: () => void handleOpenFilePath(landingPath, { explicit: true }),
            },
          }
        : {}),
    });
  };
  return (
    <UploadOverlay
      parentPath={request.folder}
      workspaceSlug={slug}
      rootLabel={shownWorkspaceName(name ?? slug, t)}
      availableFolders={places}
      dropped={request.dropped}
      isShared={isShared}
      namesIn={namesIn}
      onComplete={tellOfArrival}
      onClose={close}
    />
  );
}
