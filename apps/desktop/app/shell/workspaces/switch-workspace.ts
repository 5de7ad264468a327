// The one way to work in another workspace: what was typed is in hand, the place on screen is the new workspace's, and
// the next start begins there.

import { pushAddress } from '../../core/address/address-bar.ts';
import { parseOnboarding } from '../../core/address/onboarding-address.ts';
import { wsDrivePath, wsMainPagePath, wsUrlToken } from '../../core/address/workspace-address.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { mayLeave } from '../../core/overlays/leave-question.ts';
import { createStore } from '../../core/store.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import {
  activeWorkspace,
  allWorkspaces,
  expandedWorkspaceIds,
  refreshWorkspaces,
  type WorkspaceSummary,
} from '../../core/workspace/active-workspace.ts';
import { nextWorkspaceColour } from '../../core/workspace/workspace-colour.ts';
import { isDriveNav } from '../../drive/places/drive-switches.ts';
import { computeNavSearch } from '../../drive/places/nav-search.ts';
import { createSessionId } from '../creating/create-session.ts';
import { pendingPrompt } from '../creating/flow/pending-prompt.ts';
import { closeOpenFile } from '../open-page/close-page.ts';
import { stopOpening } from '../open-page/open-file-path.ts';
import { NOWHERE, place } from '../place/place.ts';
import { keepWorkspace } from '../session/last-session.ts';
import { keepLastWorkspaceId, workspaceToStartIn } from '../session/workspace-to-start-in.ts';
import { interceptSwitch } from './local-workspace.ts';

const SWITCHED_TOAST_MS = 4000;
/** Nobody expects it. */
const GONE_TOAST_MS = 12_000;

export type FolderScope = 'PRIVATE' | 'OPEN';

/** Who sees the folder that the create flow is about to make; null leaves it to the workspace. */
export const pendingFolderScope = createStore<FolderScope | null>(null);

const log = createLogger('workspaces');
let lastSwitch = 0;

/** Settles when the workspace is on screen. Saving the page that was open may take longer. */
export async function switchToWorkspace(workspace: WorkspaceSummary): Promise<void> {
  if (interceptSwitch(workspace) || !(await enterWorkspace(workspace))) return;
  const hasPrompt = hasPendingPrompt();
  place.set({ ...NOWHERE, driveDest: isDriveNav() && !hasPrompt ? 'files' : null });
  pushAddress(addressAfterSwitch(workspace, hasPrompt));
}

/** The person moved through the history, and the address names another of their workspaces. */
export async function followAddressedWorkspace(): Promise<void> {
  const named = workspaceToStartIn(allWorkspaces.get(), { namedOnly: true });
  if (named && named.id !== activeWorkspace.get()?.id) await enterWorkspace(named);
}

/**
 * The create flow's picker has its answer. `flushHeldIntoWorkspace` hands what the flow held without a workspace over to
 * the one with this slug.
 */
export async function onWorkspaceChosen(
  id: string | null,
  folderScope: FolderScope | null,
  flushHeldIntoWorkspace: (slug: string) => Promise<unknown> = async () => {},
): Promise<void> {
  pendingFolderScope.set(folderScope);
  const workspace = allWorkspaces.get().find((known) => known.id === id);
  if (!workspace) return;
  void flushHeldIntoWorkspace(workspace.slug).catch((error) =>
    log.warn('[create] held work could not be handed over', String(error).slice(0, 120)),
  );
  if (workspace.id !== activeWorkspace.get()?.id) await switchToWorkspace(workspace);
}

export async function onWorkspaceDeleted(deletedId: string): Promise<void> {
  const next = await goOnWithout(deletedId);
  const text = next ? 'workspaceSettings.deletedSwitchingPersonal' : 'workspaceSettings.deletedToast';
  showToast(t(text), { kind: 'success', durationMs: SWITCHED_TOAST_MS });
}

/** The person doesn't belong to it any more. */
export async function onWorkspaceLeft({ id, name }: WorkspaceSummary): Promise<void> {
  await goOnWithout(id);
  showToast(t('workspaceSettings.leftToast', { name }), { kind: 'success', durationMs: SWITCHED_TOAST_MS });
}

/** Somebody else has decided that. */
export async function onWorkspaceGone({ id, name }: WorkspaceSummary): Promise<void> {
  await goOnWithout(id);
  showToast(t('workspaceSettings.goneToast', { name }), { kind: 'warning', durationMs: GONE_TOAST_MS });
}

/** The person's own workspace comes first. */
async function goOnWithout(goneId: string): Promise<WorkspaceSummary | undefined> {
  const left = allWorkspaces.get().filter(({ id }) => id !== goneId);
  const next = left.find(({ kind }) => kind === 'PERSONAL') ?? left[0];
  allWorkspaces.set(left);
  if (next) await switchToWorkspace(next);
  return next;
}

/** A workspace was just made: it is here before the service lists it. */
export async function onOpenWorkspace(
  made: Pick<WorkspaceSummary, 'id' | 'name' | 'slug'> & { publicId?: string | null },
) {
  const { id, name, slug, publicId } = made;
  const known = allWorkspaces.get();
  const workspace: WorkspaceSummary = known.find((one) => one.id === id) ?? {
    id,
    name,
    slug,
    publicId: publicId || slug,
    role: 'OWNER',
    color: nextWorkspaceColour(known),
    kind: 'STANDARD',
    avatarUrl: null,
    publicUnpublishedAt: null,
  };
  if (!known.includes(workspace)) allWorkspaces.set([...known, workspace]);
  await switchToWorkspace(workspace);
  refreshWorkspaces();
}

/** Leaves the open page and what was selected behind. False when the person has gone on to yet another workspace. */
async function enterWorkspace(workspace: WorkspaceSummary): Promise<boolean> {
  if (!(await mayLeave())) return false;
  const mine = ++lastSwitch;
  stopOpening();
  await closeOpenFile().catch((error) =>
    log.warn('switch-to-workspace flush failed', String(error).slice(0, 120)),
  );
  if (mine !== lastSwitch) return false;
  place.set(NOWHERE);
  activeWorkspace.set(workspace);
  expandedWorkspaceIds.update((ids) => (ids.has(workspace.id) ? ids : new Set(ids).add(workspace.id)));
  keepLastWorkspaceId(workspace.id);
  keepWorkspace(workspace);
  return true;
}

/** A waiting request keeps the address of its flow. */
function addressAfterSwitch(workspace: WorkspaceSummary, hasPrompt: boolean): string {
  const activeGenCs = createSessionId.get();
  if (hasPrompt) {
    const query = computeNavSearch({
      surface: 'onboarding',
      currentSearch: location.search,
      activeGenCs,
    });
    return `/app/${wsUrlToken(workspace.slug, workspace.name)}/${query}`;
  }
  const base = isDriveNav() ? wsDrivePath(workspace, 'files') : wsMainPagePath(workspace);
  const { pathname, search } = new URL(base, location.origin);
  return pathname + computeNavSearch({ surface: 'ws-view', currentSearch: search, activeGenCs });
}

function hasPendingPrompt(): boolean {
  return parseOnboarding().mode === 'AI-prompt' && pendingPrompt() !== null;
}
