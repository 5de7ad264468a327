// The teammate's screen, joined to the shell: over the service, or the computer's own program where there is one.
import { type ReactNode, useEffect } from 'react';
import { isTeammateAlone } from '../../core/address/teammate-address.ts';
import { loadAhead } from '../../core/boot/deploy-resilience.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { registerAreas } from '../../teammate/areas.ts';
import { loadWebHost } from '../../teammate/hosts/host-here.ts';
import type { TeammateHost } from '../../teammate/hosts/teammate-host.ts';
import { accountEnd } from '../../teammate/settings/ending/account-end.ts';
import { useSummonAhead } from '../../teammate/summon/opening/use-in-window-summon.ts';
import { useConnections } from '../../teammate/thread/connections/use-connections.ts';
import { Loading } from '../../teammate/thread/screen/state-message.tsx';
import { TeammateThreadScreen } from '../../teammate/thread/screen/teammate-thread-screen.tsx';
import { endAccount } from '../session/end-account.ts';
import { countWaitingAsks } from './count-waiting.ts';
import { teammateFlag } from './teammate-flag.ts';
import { useTeammateHost } from './teammate-host.ts';
import { closeScreen } from './teammate-route.ts';
import { threadAddress } from './thread-address.ts';

export function TeammatePlace(): ReactNode {
  const personId = useStore(session, ({ user }) => (user && !user.isGuest ? user.id : null));
  const isGuest = useStore(session, ({ user }) => user?.isGuest === true);
  const workspaceId = useStore(activeWorkspace, (workspace) => workspace?.id);
  const { on, known } = useStore(teammateFlag);
  // Before the screen is first drawn: it waits for its host.
  useEffect(joinScreens, []);
  // While the service is still asked whether there is a teammate.
  useEffect(() => void loadAhead(loadWebHost), []);
  const host = useTeammateHost(on ? personId : null);
  useEffect(() => {
    if (isGuest || (known && !on)) closeScreen();
  }, [isGuest, on, known]);
  if (!host) return <Coming />;
  return <Screen key={personId} host={host} workspaceId={workspaceId} />;
}

function Coming(): ReactNode {
  useSummonAhead();
  return <Loading />;
}

function Screen({ host, workspaceId }: { host: TeammateHost; workspaceId: string | undefined }): ReactNode {
  const conn = useConnections(host);
  useEffect(() => countWaitingAsks(host), [host]);
  // On the standalone address there is nothing to go back to.
  const onClose = isTeammateAlone() ? undefined : closeScreen;
  return <TeammateThreadScreen {...{ host, conn, workspaceId, onClose }} place={threadAddress} />;
}

function joinScreens(): void {
  registerAreas();
  accountEnd.set(endAccount);
}
