// The active workspace's hub, over the shell's folder tree and its ways to make, open and share things.
import { type ReactNode, useEffect, useMemo } from 'react';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { hasScreen } from '../../core/overlays/known-screens.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { useInviteRouting } from '../../create/onboarding/invite-routing.tsx';
import type { FolderEntry } from '../../drive/model/folder-entry.ts';
import type { HubHost } from '../../workspaces/home/hub-host.ts';
import { WorkspaceHub } from '../../workspaces/home/workspace-hub.tsx';
import { workspaceRights } from '../../workspaces/rights.ts';
import { hasWorkspaceSettings, openWorkspaceSettings } from '../../workspaces/settings/open-settings.ts';
import { offersAiCreate } from '../creating/drive-create.ts';
import { mayCreateIn } from '../files/may-create.ts';
import { folderTree, installFolderTree, loadFolderTree, treeLoadErrors } from '../files/tree/folder-tree.ts';
import { useWayTo } from '../files/tree/use-way-to.ts';
import { useItemDoors } from '../files/use-item-doors.ts';
import { useRecent } from '../files/use-recent.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { openCreateView } from '../place/create-view.ts';
import { showDrive } from '../place/landing.ts';
import { openResponsesForPage, responsesOverlay } from '../responses/responses-view.ts';
import { liveAddressOf, onViewLive } from '../sharing/published-link.ts';
import { openShareForFolder, shareFolderInfo } from '../sharing/share-doors.ts';

/**
 * Shows the hub of the active workspace and hands it the actions that it can offer there. The
 * outer component reads the workspace from its store and mounts the inner one, which gathers the
 * shared folder tree, its load failures and the recently opened paths. From these and the
 * workspace's rights it builds a host object of callbacks, through which control goes back to the
 * shell for opening, making and sharing.
 */
const NO_FOLDERS: readonly FolderEntry[] = [];
/** Some of the pages that were opened last may be gone. */
const MOST_LOOKED_FOR = 5;

/**
 * Renders nothing while no workspace is active. The key mounts a new hub for each workspace id, so
 * hook state of the previous workspace is not carried over.
 */
export function HubScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  return workspace && <Hub key={workspace.id} workspace={workspace} />;
}

function Hub({ workspace }: { workspace: WorkspaceSummary }): ReactNode {
  const { id, slug, kind } = workspace;
  const tree = useStore(folderTree);
  // Narrowed to this workspace's id: a failed load elsewhere offers no retry here.
  const hasFailed = useStore(treeLoadErrors, (failed) => failed.has(id));
  const opened = useRecent();
  // Memoised so that the filtered array stays the same one between renders until the recent list
  // changes.
  const pages = useMemo(() => opened.filter(isHtmlName), [opened]);
  const isLookingForLast = useWayTo(pages, MOST_LOOKED_FOR);
  const { make, makesSheets } = useItemDoors();
  // The empty list is a module constant, so each render without a share screen passes the same
  // array.
  const invite = useInviteRouting(shareFolderInfo.hasScreen() ? tree.folders : NO_FOLDERS, {
    openWorkspaceInvite: () => openWorkspaceSettings(workspace, 'members'),
    shareProject: ({ path }) => openShareForFolder(path),
    makeTeamSpace: () => openOverlay('createWorkspace'),
  });
  // Runs once per mount, and React calls whatever cleanup function it returns on unmount.
  useEffect(installFolderTree, []);

  const hasSettings = hasWorkspaceSettings(workspace);
  // A personal workspace needs only its settings, while others also need the invite right. A
  // STANDARD one without that right still gets the settings and members doors, but no invite.
  const mayInvite = hasSettings && (kind === 'PERSONAL' || workspaceRights(workspace).invite);
  // Spreading false adds no key, so an action that isn't available is absent from the host rather
  // than present and undefined.
  const host: HubHost = {
    openPage: (path) => void handleOpenFilePath(path, { explicit: true }),
    ...(responsesOverlay.hasScreen() && { openAnswers: ({ id, path }) => openResponsesForPage({ id }, path) }),
    openFiles: () => void showDrive('files'),
    ...(mayCreateIn(slug) && {
      ...(offersAiCreate() && { create: () => void openCreateView() }),
      make: {
        page: () => make('page', slug),
        deck: () => make('deck', slug),
        ...(makesSheets && { sheet: () => make('sheet', slug) }),
        ...(hasScreen('templates') && { template: () => make('template', slug) }),
        upload: () => make('upload', slug),
      },
    }),
    ...(mayInvite && { invite: () => invite.start(workspace) }),
    ...(hasSettings && {
      openSettings: () => openWorkspaceSettings(workspace),
      openMembers: () => openWorkspaceSettings(workspace, 'members'),
    }),
    ...(kind !== 'LOCAL' && { openAnalytics: () => void showDrive('analytics') }),
    viewLive: (path) => void onViewLive({ path, type: 'folder' }),
    liveAddress: liveAddressOf,
  };
  // The tree counts as loading until the workspace it was loaded for is this one, so folders left
  // from another workspace don't pass for loaded.
  return (
    <>
      <WorkspaceHub
        workspace={workspace}
        folders={tree.folders}
        rootFiles={tree.workspaceRootFiles}
        isLoading={tree.driveFoldersLoadedWs !== id}
        onRetry={hasFailed ? () => void loadFolderTree() : undefined}
        opened={opened}
        isLookingForLast={isLookingForLast}
        host={host}
      />
      {invite.element}
    </>
  );
}
