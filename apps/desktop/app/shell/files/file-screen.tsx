// A file that is no page: looked at in the app, with the way back to its folder.
import type { ReactNode } from 'react';
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { useChatFeature } from '../../chat/chat-feature.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { ReadOnlyBanner } from '../../drive/files/new-folder/read-only-banner.tsx';
import { FileContentViewer } from '../../drive/viewer/file-content-viewer.tsx';
import { useWindowTitle } from '../header/window-title.ts';
import { openWhenMade } from '../open-page/open-when-made.ts';
import { place } from '../place/place.ts';
import {
  onCloseViewer,
  onOpenAsDoc,
  onShowFile,
  viewerCanEdit,
  viewerMayWrite,
  viewerOperations,
} from '../rail/viewer-callbacks.ts';
import { pageMade } from './new-page.ts';
import { folderTree, refreshTreeForPath } from './tree/folder-tree.ts';

export default function FileScreen(): ReactNode {
  const filePath = useStore(place, (now) => now.viewedFile);
  const workspaceName = useShownWorkspaceName(useStore(activeWorkspace)?.name ?? '');
  useWindowTitle(filePath && leafOf(filePath));
  // What the person may do is known once the folders are.
  useStore(folderTree);
  useChatFeature();
  // Stands below the hooks, which React needs in the same order at each render, with a file or
  // without.
  if (!filePath) return null;
  // For "ws/Plans/Cash.xlsx" the parent is "ws/Plans" and the way back is called "Plans". For
  // "ws/Cash.xlsx" it is "ws", which has no slash, so the workspace's name is shown instead.
  const folder = parentOf(filePath);
  // Read afresh at each render and not kept in state: the subscription to the tree above brings
  // the render that corrects it. The banner gets the same answer as the viewer.
  const canEdit = viewerCanEdit(filePath);
  return (
    <FileContentViewer
      filePath={filePath}
      canEdit={canEdit}
      notice={<ReadOnlyBanner artifact={{ permissions: { write: canEdit }, effectiveRole: 'VIEWER' }} />}
      canConvert
      openAsDoc={onOpenAsDoc}
      mayWrite={viewerMayWrite(filePath)}
      operationsFor={viewerOperations}
      back={{
        place: folder.includes('/') ? leafOf(folder) : workspaceName,
        go: () => void onCloseViewer(),
      }}
      onShowFile={(path) => void onShowFile(path)}
      onWrote={(path) => void refreshTreeForPath(path)}
      openConverted={() => {
        // Taken when openConverted is called, before there is a path. The function given back gets
        // the path later and uses this same opener.
        const open = openWhenMade();
        return (path) => {
          // The page is announced before it is opened, so its listing does not wait for the
          // opening.
          pageMade(path);
          void open(path);
        };
      }}
    />
  );
}
