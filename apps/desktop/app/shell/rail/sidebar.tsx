// The sidebar: the drive's rail and the folder tree over the shell's stores. Without the drive's navigation, the
// workspaces' tabs and the recent pages stand in the rail's place.
import { type ReactNode, useCallback, useEffect, useMemo } from 'react';
import { JOIN_WORKSPACE } from '../../accounts/gates/joining/join-workspace.ts';
import { useChatFeature } from '../../chat/chat-feature.ts';
import { waitingAsks } from '../../core/asks/waiting-asks.ts';
import { useAiConsent } from '../../core/consent/ai-sharing.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { openOverlay } from '../../core/overlays/open-overlays.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { useShownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { DriveRail } from '../../drive/browser/rail/drive-rail.tsx';
import { accessibleShares } from '../../drive/model/accessible-folders.ts';
import { useSliced } from '../../drive/model/in-slices.ts';
import { isDriveNav } from '../../drive/places/drive-switches.ts';
import { workspaceItems } from '../../drive/search/found-items.ts';
import { GUIDES } from '../../drive/search/guide-match.ts';
import { FolderTree } from '../../drive/tree/folder-tree.tsx';
import { forgetPrefetched } from '../../drive/tree/rules/file-prefetch.ts';
import { workspaceRootRows } from '../../drive/tree/tree-menus.tsx';
import type { WorkspaceChoice } from '../../drive/tree/workspace-switcher.tsx';
import { WorkspaceTabs } from '../../drive/tree/workspace-tabs.tsx';
import { motionDoors } from '../../motion/flags.ts';
import { hasWorkspaceSettings, openWorkspaceSettings } from '../../workspaces/settings/open-settings.ts';
import { aiRunning } from '../ai-runs/run-status.ts';
import { offersAiCreate } from '../creating/drive-create.ts';
import { placeLabel } from '../files/item-name.ts';
import { mayCreateIn } from '../files/may-create.ts';
import { followMovesMeanwhile } from '../files/moved-meanwhile.ts';
import { loadStars } from '../files/stars.ts';
import { folderTree, installFolderTree, treeLoadErrors } from '../files/tree/folder-tree.ts';
import { loadedSharedTrees } from '../files/tree/loaded-shares.ts';
import { lookThroughAll } from '../files/tree/look-through.ts';
import { loadMoreFolders } from '../files/tree/more-folders.ts';
import { installOtherWorkspaceTrees, useOtherWorkspaces } from '../files/tree/other-workspaces.ts';
import { useWayTo } from '../files/tree/use-way-to.ts';
import { useItemDoors } from '../files/use-item-doors.ts';
import { useMoveDoor } from '../files/use-move-door.ts';
import { useRecent } from '../files/use-recent.ts';
import { useShares } from '../files/use-shares.ts';
import { openFile } from '../open-page/open-file.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import { place } from '../place/place.ts';
import { withRealAccount } from '../session/guests/sign-up-ask.ts';
import { teammateFlag } from '../teammate/teammate-flag.ts';
import { followGoneWorkspace } from '../workspaces/gone-workspace.ts';
import { inviteDoor } from '../workspaces/invite-door.ts';
import { useWorkspacesToSwitchTo } from '../workspaces/local-workspace.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { onCreateWorkspace } from './new-workspace.ts';
import { offeredPlaces } from './offered-places.ts';
import { onGoDest, onGoElsewhere, onGoHome } from './rail-callbacks.ts';
import { createDoors, treeHost } from './sidebar-doors.ts';
import { showSidebar } from './sidebar-state.ts';

export interface SidebarProps {
  isShown: boolean;
  isOnDrive: boolean;
}

/**
 * Counted after paths without a file have been dropped.
 */
const MOST_RECENT = 4;

/**
 * Holds what has to outlive a switch of workspace: the loading of the trees, the stars and the
 * watch for a workspace that is gone. The column below has the workspace's id as its key, so
 * another workspace gets a fresh one with no state left from the last. Without an active workspace
 * nothing is drawn, but the effects run all the same.
 */
export function Sidebar(props: SidebarProps): ReactNode {
  const workspace = useStore(activeWorkspace);
  // The installers are passed as the effects themselves, so what they return is run as the cleanup
  // when the sidebar goes.
  useEffect(installFolderTree, []);
  useEffect(installOtherWorkspaceTrees, []);
  useEffect(followGoneWorkspace, []);
  useEffect(() => {
    loadStars();
    void followMovesMeanwhile();
  }, []);
  // Any change of the tree may mean that a page fetched ahead is out of date, so they are all
  // forgotten. The subscription's own end serves as the cleanup.
  useEffect(() => folderTree.subscribe(forgetPrefetched), []);
  return workspace && <WorkspaceColumn key={workspace.id} {...props} workspace={workspace} />;
}

function WorkspaceColumn({
  isShown,
  isOnDrive,
  workspace,
}: SidebarProps & { workspace: WorkspaceSummary }): ReactNode {
  const { t } = useTranslation();
  const { id, slug } = workspace;
  const tree = useStore(folderTree);
  const { folders, workspaceRootFiles } = tree;
  // Failures are kept by workspace id. A failure is shown before anything else; short of that, the
  // tree counts as loading until driveFoldersLoadedWs is this workspace's id, so folders of
  // another workspace don't pass for its own.
  const hasFailed = useStore(treeLoadErrors, (failed) => failed.has(id));
  const sharedTrees = useStore(loadedSharedTrees);
  const shares = useShares(false);
  // What is offered follows them.
  useChatFeature();
  useStore(teammateFlag);
  useEffect(() => {
    // Shares come from the service, so they are not asked for on this computer.
    if (!isLocalContext()) void accessibleShares().refresh();
  }, []);
  const { mainPageOpen, createOverlayOpen, driveDest, driveFolderPath, folderHubPath, viewedFile } =
    useStore(place);
  const [opening, open] = [useStore(openingPath), useStore(openFile, (file) => file?.filePath)];
  // The page on its way comes first, so its row is marked as soon as it is chosen and not only
  // when it has loaded. A file in the viewer counts when there is no page at all.
  const shownFile = opening ?? open ?? viewedFile;
  // This folder is marked in the tree when no file is shown, and is also where new things go while
  // the destination is 'files'.
  const shownFolder = folderHubPath ?? driveFolderPath;
  // Null beside a page, where no place of the drive is current. On the drive the main page is
  // 'home', and a drive without a destination is at 'files'.
  const dest = isOnDrive ? (mainPageOpen ? 'home' : (driveDest ?? 'files')) : null;
  const itemDoors = useItemDoors();
  const move = useMoveDoor();
  // The host is built anew on each render, with the move dialog's door added to the item actions.
  // The dialog itself is move.node, which has to be drawn below for the door to show anything.
  const host = treeHost(slug, isOnDrive, { ...itemDoors.actions, move: ({ path }) => void move.open(path) });

  // The function stays the same until the folders, the root files or the language change. The
  // recent pages depend on that: a new function would have them collected again on every render.
  const collect = useCallback(
    () => workspaceItems({ folders, workspaceRootFiles }, t),
    [folders, workspaceRootFiles, t],
  );
  const guides = useMemo(() => GUIDES.filter((guide) => offeredPlaces().includes(guide.place)), []);
  // Consent has to be exactly true; an answer that isn't there yet counts as no.
  const asksAi = useAiConsent().allowed === true && offersAiCreate();
  const canWriteAtRoot = mayCreateIn(slug);
  const choice = useWorkspaceChoice(workspace);
  const others = useOtherWorkspaces(workspace);
  // Recent pages are shown only where the tabs stand in the rail's place, so with the drive's
  // navigation nothing is collected for them.
  const recentPages = useRecentPages(isDriveNav() ? null : collect);

  // Things are made in the folder that is shown, and beside a page at the top.
  const folder = (dest === 'files' && shownFolder) || slug;
  const workspaceName = useShownWorkspaceName(workspace.name);
  const waiting = useStore(waitingAsks);
  const aiBusy = useStore(aiRunning, ({ active }) => active);
  // A door may open while the sidebar is there.
  const areDoorsKnown = useStore(motionDoors).areKnown && itemDoors.knowsOfSheets;
  // This may differ from canWriteAtRoot: someone who may not write at the top can still have the
  // right in the folder that is shown, and the other way round.
  const canCreateHere = mayCreateIn(folder);
  // Both heads share the choice of workspaces. The tabs work out their root rows when these are
  // asked for, and have none for someone who may not write at the top. Their way to make a
  // workspace by name is there only when the choice has onNewWorkspace, so never on this computer.
  const head = isDriveNav() ? (
    <DriveRail
      {...choice}
      // The composer lies over whatever one came from: no place is the one where one is.
      current={createOverlayOpen ? null : dest === 'data' ? 'responses' : dest}
      offered={offeredPlaces()}
      hasAudience={(workspace.memberCount ?? 1) > 1}
      badges={{ teammate: waiting }}
      doors={{ ...createDoors(folder, itemDoors), canCreateHere, aiBusy }}
      areDoorsKnown={areDoorsKnown}
      createIn={placeLabel(folder, workspaceName)}
      onGoHome={leavingDrawer(onGoHome)}
      onGoDest={leavingDrawer(onGoDest)}
    />
  ) : (
    <WorkspaceTabs
      {...choice}
      rootRows={() => (canWriteAtRoot ? workspaceRootRows(slug, host, t) : [])}
      onOpenMainPage={leavingDrawer(onGoHome)}
      onCreateWorkspace={choice.onNewWorkspace && onCreateWorkspace}
    />
  );
  return (
    <>
      <FolderTree
        head={head}
        wsSlug={slug}
        canWriteAtRoot={canWriteAtRoot}
        folders={folders}
        rootFiles={workspaceRootFiles}
        state={hasFailed ? 'unread' : tree.driveFoldersLoadedWs === id ? undefined : 'loading'}
        currentPath={isShown ? (shownFile ?? shownFolder) : null}
        shares={shares}
        sharedTrees={sharedTrees}
        others={others && { ...others, onGo: leavingDrawer(onGoElsewhere) }}
        recentPages={recentPages}
        search={{ collect, onEnter: lookThroughAll, wsSlug: slug, guides, asksAi, context: dest ?? 'page' }}
        onLoadMore={tree.nextCursor === null ? undefined : loadMoreFolders}
        host={host}
      />
      {move.node}
    </>
  );
}

/** On this computer, workspaces are neither made nor joined. */
function useWorkspaceChoice(active: WorkspaceSummary): WorkspaceChoice {
  // Answers a handler, so the overlay isn't opened during the render. Opening is left to
  // withRealAccount, which gets it as a function.
  const asking = (overlay: string) => () => withRealAccount('workspace', () => openOverlay(overlay));
  return {
    active,
    workspaces: useWorkspacesToSwitchTo(),
    onSelectWorkspace: (workspace) => void switchToWorkspace(workspace),
    ...(!isLocalContext() && {
      onNewWorkspace: asking('createWorkspace'),
      onJoinWorkspace: asking(JOIN_WORKSPACE),
    }),
    ...(hasWorkspaceSettings(active) && { onWorkspaceSettings: () => openWorkspaceSettings(active) }),
    onInvite: inviteDoor(active),
  };
}

/**
 * One list for all renders. A literal [] in the call would be a new array each time and look like
 * a change.
 */
const NO_PATHS: readonly string[] = [];

/** Without a way to collect the workspace's items, there are none. */
function useRecentPages(collect: (() => ReturnType<typeof workspaceItems>) | null) {
  const paths = useRecent();
  // Hooks have to run on each render in the same order, so without collect this one gets an empty
  // list instead of being skipped.
  useWayTo(collect ? paths : NO_PATHS);
  const find = useCallback(
    function* () {
      // yield* passes on every pause of the collecting and then gives its result, the items.
      // Folders are dropped here, since only files can be recent pages.
      const files = collect ? (yield* collect()).filter(({ type }) => type === 'file') : [];
      const byPath = new Map(files.map((file) => [file.path, file]));
      // The order is that of the recent paths, not of the tree. A path with no file in this
      // workspace adds nothing, and the cut comes last: with a, gone, b, c, d, e the result is a,
      // b, c, d, where cutting first would leave only three.
      return paths.flatMap((path) => byPath.get(path) ?? []).slice(0, MOST_RECENT);
    },
    [collect, paths],
  );
  return useSliced(find).value;
}

/**
 * Wraps a way to go somewhere for use as a plain handler. The drawer closes at once, without
 * waiting for the way to end; where the sidebar isn't a drawer, that changes nothing.
 */
function leavingDrawer<Given extends unknown[]>(go: (...given: Given) => Promise<void>) {
  return (...given: Given): void => {
    showSidebar('drawer', false);
    void go(...given);
  };
}
