// The active workspace's analytics, with the way from its figures to the page that has brought in the most answers.
import type { ReactNode } from 'react';
import { isMainPageName } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { filePathOfPage } from '../../drive/files/path-by-now.ts';
import { WorkspaceAnalyticsView } from '../../workspaces/visits/workspace-analytics-view.tsx';
import { folderTree } from '../files/tree/folder-tree.ts';
import { handleOpenFilePath, wishToOpen } from '../open-page/open-file-path.ts';
import { openResponsesForPage, responsesOverlay } from '../responses/responses-view.ts';

/**
 * Draws nothing while no workspace is active. The id as key gives another workspace a fresh view,
 * without state from the one before.
 */
export function AnalyticsScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  // One main page at the workspace's root whose status begins with PUBLISHED is enough; a file
  // without a status doesn't count.
  const homeLive = useStore(folderTree, ({ workspaceRootFiles }) =>
    workspaceRootFiles.some(
      ({ name, publishStatus }) => isMainPageName(name) && publishStatus?.startsWith('PUBLISHED'),
    ),
  );
  return (
    workspace && (
      <WorkspaceAnalyticsView
        key={workspace.id}
        workspace={workspace}
        homeLive={homeLive}
        onOpenAnswers={(pageId) => void openAnswers(pageId)}
      />
    )
  );
}

async function openAnswers(id: string): Promise<void> {
  // Taken before the path is looked up, so that the check after the wait can tell whether this
  // opening is still wanted.
  const isWanted = wishToOpen();
  // A failed lookup becomes null and ends in the same notice as a page without a path.
  const path = await filePathOfPage(id).catch(() => null);
  // Comes before the notice too: an opening that is no longer wanted ends silently, even when its
  // lookup failed.
  if (!isWanted()) return;
  if (!path) showToast(t('responses.openFailed'), { kind: 'error' });
  else if (responsesOverlay.hasScreen()) openResponsesForPage({ id }, path);
  else await handleOpenFilePath(path, { explicit: true });
}
