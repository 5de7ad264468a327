// The way between the cloud's workspaces and the one on this computer. Each has a view of its own in the desktop
// program; what either shows of the person comes from the main window.
import { LOCAL_WORKSPACE_ID, LOCAL_WORKSPACE_SLUG } from '#shared/files/local-key.ts';
import { isLocalContext, localWorkspaceBridge } from '../../core/host/host.ts';
import { createLogger } from '../../core/log/logger.ts';
import { setPrivateModeOn } from '../../core/private-mode/switch.ts';
import { localWorkspaceNameI18nKey } from '../../core/private-mode/this-computer.ts';
import { identityForLocal, isLocalWorkspace } from '../../core/session/local-identity.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { translateStandalone } from '../../core/words/translate.ts';
import { allWorkspaces, type WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

const log = createLogger('local-workspace');

/** Where the person can go: their workspaces, and from the main window also the one on this computer. */
export function useWorkspacesToSwitchTo(): readonly WorkspaceSummary[] {
  const { t } = useTranslation();
  const known = useStore(allWorkspaces);
  if (!localWorkspaceBridge() || isLocalContext()) return known;
  const local: WorkspaceSummary = {
    id: LOCAL_WORKSPACE_ID,
    publicId: LOCAL_WORKSPACE_ID,
    slug: LOCAL_WORKSPACE_SLUG,
    name: t(localWorkspaceNameI18nKey()),
    role: 'OWNER',
    kind: 'LOCAL',
    color: '',
    avatarUrl: null,
    publicUnpublishedAt: null,
  };
  return [...known, local];
}

/** Takes a switch over when it leads into the other view. */
export function interceptSwitch(workspace: { id: string }): boolean {
  const bridge = localWorkspaceBridge();
  if (!bridge || isLocalWorkspace(workspace) === isLocalContext()) return false;
  if (isLocalContext()) void bridge.exit(workspace.id);
  else void setPrivateModeOn(true);
  return true;
}

/**
 * For the main window: tells the view of the local workspace who the person is, and goes on in the workspace that they
 * chose there. Works until the function that it answers is called.
 */
export function installLocalWorkspace(switchTo: (workspaceId: string) => void): () => void {
  const bridge = localWorkspaceBridge();
  if (!bridge || isLocalContext()) return () => {};
  let bound = '';
  const bind = () => {
    const { user } = session.get();
    // Without a connection nobody is known yet; that is no reason to forget who was.
    if (!user && !bound) return;
    const localName = translateStandalone(localWorkspaceNameI18nKey());
    const identity = identityForLocal(user, [...allWorkspaces.get()], localName);
    if (JSON.stringify(identity) === bound) return;
    bound = JSON.stringify(identity);
    bridge.bind(identity).catch((error) => log.warn('[local-ws] bind failed', error));
  };
  const ends = [
    session.subscribe(bind),
    allWorkspaces.subscribe(bind),
    bridge.onExited((workspaceId) => workspaceId && switchTo(workspaceId)),
  ];
  bind();
  return () => {
    for (const end of ends) end();
  };
}
