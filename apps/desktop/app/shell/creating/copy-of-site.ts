// What the shell does for a site of the feed that becomes the person's own: the stream tells of it, and the copy opens to be changed.
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { activeWorkspace, allWorkspaces, refreshWorkspaces } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { resolveStreamProfile } from '../../create/doors/flow-ids.ts';
import type { ClonedSite, CloneHost } from '../../create/onboarding/clone-site.ts';
import { setNextFlowRunOrigin, startFlowRun } from '../../create/run-log/run-log.ts';
import { addAILogEntry } from '../ai-runs/activity-log.ts';
import { refreshTreeForPath } from '../files/tree/folder-tree.ts';
import { offerFolder } from '../open-page/open-when-made.ts';
import { openFolderHub } from '../place/landing.ts';
import { switchToWorkspace } from '../workspaces/switch-workspace.ts';
import { askWorkspace, feedAsksWorkspace } from './ask-workspace.ts';
import { openCreatePanel } from './create-panel.ts';
import { ensureCreateSession } from './create-session.ts';
import { offersAiEdit } from './drive-create.ts';
import { endCreateFlow } from './end-create-flow.ts';
import { noteCreateEntry } from './flow/create-entry.ts';
import { type CustomizeDetails, createFlow, setFlow } from './flow/flow-state.ts';
import { EDIT_CALL } from './panel-calls.ts';

/**
 * The steps of a copy in the order in which cloning reaches them. They share createFlow's run,
 * whose customize field tells whether the stream is still open, so each later step checks it
 * before touching the flow.
 */
export const cloneHost: CloneHost = {
  note: (entry) => addAILogEntry({ source: 'clone-site', kind: 'clone-site', ...entry }),
  openStream(title) {
    noteCreateEntry();
    ensureCreateSession({ seed: 'feed' });
    // Set before startFlowRun, which begins the run that this origin belongs to.
    setNextFlowRunOrigin({ surface: 'feed' });
    startFlowRun(resolveStreamProfile({ customize: true }), activeWorkspace.get()?.id);
    // The empty customize object already marks the run as a copy. Without it, the later details
    // would be dropped and the copy would count as unwatched.
    setFlow({ run: { prompt: title ?? '', folder: null, kind: 'page', customize: {} } });
  },
  showWaiting: (choose) => changeDetails({ choose }),
  showTarget: ({ name }) => changeDetails({ workspace: shownWorkspaceName(name, translateStandalone) }),
  asksWorkspace: feedAsksWorkspace,
  pickWorkspace: askWorkspace,
  async openCopy(copy) {
    const { folderPath } = copy;
    // Whoever has closed the stream does something else by now.
    if (!isWatched()) return offerFolder(folderPath, () => showCopy(copy));
    const isShown = await showCopy(copy);
    // Asked again, since the stream can be closed while the workspace switches and the folder
    // opens. Ending the flow then could hit something begun in the meantime.
    if (!isWatched()) return;
    endCreateFlow({ reason: 'cloned' });
    // The panel works on the folder in view, so it stays shut when showCopy gave false.
    if (isShown && offersAiEdit()) openCreatePanel(EDIT_CALL, { folderPath, changesFolder: true });
  },
  fail() {
    // Another build's run has no customize, so a failed copy doesn't end it. The notice appears
    // either way.
    if (isWatched()) endCreateFlow({ reason: 'clone-failed', cancelled: true });
    showToast(translateStandalone('feed.toast.couldNotCustomize'), { kind: 'error', code: 'clone_failed' });
  },
};

/** False when the person would rather stay where they are. */
async function showCopy({ workspaceSlug, folderPath }: ClonedSite): Promise<boolean> {
  const workspace = allWorkspaces.get().find(({ slug }) => slug === workspaceSlug);
  if (workspace && workspace.id !== activeWorkspace.get()?.id) await switchToWorkspace(workspace);
  // Read afresh after the switch, which may not have happened. A workspace missing from the list
  // also ends here, unless it is the active one already.
  if (activeWorkspace.get()?.slug !== workspaceSlug) return false;
  await refreshTreeForPath(folderPath);
  await openFolderHub(folderPath);
  refreshWorkspaces();
  return true;
}

/**
 * False both when there is no run and when the run is an ordinary build.
 */
function isWatched(): boolean {
  return createFlow.get().run?.customize !== undefined;
}

/** Nobody may be watching any more. */
function changeDetails(change: Partial<CustomizeDetails>): void {
  const { run } = createFlow.get();
  // Merged at both levels: after choose and then workspace, customize holds both, and the run
  // keeps its prompt and kind.
  if (run?.customize) setFlow({ run: { ...run, customize: { ...run.customize, ...change } } });
}
