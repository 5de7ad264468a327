// Beside the open page's name: rename it, move it, go back to an earlier version, and where it comes from when others share it.
import { type ReactNode, useEffect, useSyncExternalStore } from 'react';
import { isHtmlName, isWorkspaceHome } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { currentNotices, subscribeToNotices } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { type FileAction, FileButtons, SharedCrumbChip } from '../../drive/files/move/crumb-pieces.tsx';
import { crumbRootFor } from '../../drive/files/move/crumb-root.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { offerForPage } from '../header/page-scope-items.ts';
import { openFile } from '../open-page/open-file.ts';
import { HistoryHost, onHistory } from './history-host.tsx';
import { renameOpenFile } from './rename-item.ts';
import { accessibleFolders } from './tree/accessible-folders.ts';
import { useMoveDoor } from './use-move-door.ts';
import { useIsBeingWritten } from './writing-guard.ts';

/**
 * Builds one list of actions from the person's rights and the page's state, then gives the same
 * list to the menus and to the buttons, so that both offer the same. All hooks run before the
 * early return, as React needs them in the same order at every render; that is why the path falls
 * back to an empty string while no file is open.
 */
export function PageFileActions(): ReactNode {
  const { t } = useTranslation();
  const file = useStore(openFile);
  const workspace = useStore(activeWorkspace);
  const sheet = useMoveDoor();
  const isAsked = useSyncExternalStore(subscribeToNotices, currentNotices).questions.length > 0;
  const isWritten = useIsBeingWritten(file?.filePath ?? '');
  if (!file || !workspace) return null;

  // Only an explicit `false` refuses: a permission that is absent counts as granted, unless the
  // role is VIEWER. A workspace's home page can be neither renamed nor moved, and has no history
  // here either.
  const may = (action: 'move' | 'write'): boolean =>
    file.effectiveRole !== 'VIEWER' && file.permissions[action] !== false && !isWorkspaceHome(file.filePath);
  const root = crumbRootFor(file.filePath, workspace, accessibleFolders().flat, t('drive.dest.shared'));
  const actions: FileAction[] = [];
  // Renaming and moving change the path, so they wait while the page is being written. The history
  // below doesn't.
  if (may('write') && !isWritten)
    actions.push({ id: 'rename-file', label: t('tree.rename'), onSelect: renameOpenFile });
  if (may('move') && !isWritten) {
    actions.push({ id: 'move-file', label: t('tree.moveTo'), onSelect: () => sheet.open(file.filePath) });
  }
  if (may('write') && isHtmlName(file.filePath)) {
    actions.push({ id: 'file-history', label: t('drive.versionHistory'), onSelect: () => onHistory() });
  }
  return (
    <span className="mv-actions">
      <OfferedInMenus actions={actions} />
      {!isLocalContext() && <SharedCrumbChip root={root} />}
      <FileButtons actions={actions} />
      {sheet.node}
      {(isAsked || sheet.node) && <QuestionOverPage />}
      <HistoryHost />
    </span>
  );
}

/** After a question, such as that for a new name, the person goes on writing instead of pressing its button again. */
function QuestionOverPage(): ReactNode {
  // A hook can't be called conditionally, so this component is mounted only while a question or
  // the move sheet stands.
  useKeyboardReturn();
  return null;
}

function OfferedInMenus({ actions }: { actions: readonly FileAction[] }): ReactNode {
  // Without a dependency list this runs after every render, since `actions` is a new array each
  // time. What `offerForPage` returns serves as the cleanup, before the next run and on
  // unmounting.
  useEffect(() => offerForPage(actions));
  return null;
}
