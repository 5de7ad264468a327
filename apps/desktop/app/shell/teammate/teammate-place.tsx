// The teammate's screen, joined to the shell: over the service, or the computer's own program where there is one.
import { type ReactNode, useEffect, useState } from 'react';
import { isTeammateAlone } from '../../core/address/teammate-address.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { apiCall } from '../../core/service/api-client.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { onTeammateEvent } from '../../editor/sync/sync-client.ts';
import { registerAreas } from '../../teammate/areas.ts';
import { teammateHostHere } from '../../teammate/hosts/host-here.ts';
import type { TeammateHost } from '../../teammate/hosts/teammate-host.ts';
import { accountEnd } from '../../teammate/settings/ending/account-end.ts';
import { useConnections } from '../../teammate/thread/connections/use-connections.ts';
import { Loading } from '../../teammate/thread/screen/state-message.tsx';
import { TeammateThreadScreen } from '../../teammate/thread/screen/teammate-thread-screen.tsx';
import { fetchRaw } from '../../teammate/transfer/sending/raw-requests.ts';
import { beginPageWork } from '../open-page/page-work.ts';
import { endAccount } from '../session/end-account.ts';
import { teammateFlag } from './teammate-flag.ts';
import { closeScreen } from './teammate-route.ts';
import { threadAddress } from './thread-address.ts';

type Host = Awaited<ReturnType<typeof teammateHostHere>>;

export function TeammatePlace(): ReactNode {
  const personId = useStore(session, ({ user }) => (user && !user.isGuest ? user.id : null));
  const isGuest = useStore(session, ({ user }) => user?.isGuest === true);
  const workspaceId = useStore(activeWorkspace, (workspace) => workspace?.id);
  const { on, known } = useStore(teammateFlag);
  const host = useHost(on ? personId : null);
  useEffect(() => {
    if (isGuest || (known && !on)) closeScreen();
  }, [isGuest, on, known]);
  if (!host) return <Loading />;
  return <Screen key={personId} host={host} workspaceId={workspaceId} />;
}

function Screen({ host, workspaceId }: { host: TeammateHost; workspaceId: string | undefined }): ReactNode {
  const conn = useConnections(host);
  // On the standalone address there is nothing to go back to.
  const onClose = isTeammateAlone() ? undefined : closeScreen;
  return <TeammateThreadScreen {...{ host, conn, workspaceId, onClose }} place={threadAddress} />;
}

/** One for the person, for as long as the page lives: the second opening has everything at hand. */
let held: { personId: string; host: Promise<Host> } | null = null;

function useHost(personId: string | null): Host {
  const [host, setHost] = useState<Host>(null);
  useEffect(() => {
    if (personId === null) return setHost(null);
    let isShown = true;
    void hostOf(personId).then((made) => isShown && setHost(made));
    return () => {
      isShown = false;
    };
  }, [personId]);
  return host;
}

function hostOf(personId: string): Promise<Host> {
  if (held?.personId === personId) return held.host;
  registerAreas();
  accountEnd.set(endAccount);
  void held?.host.then((former) => former?.end());
  // It connects the socket by which the service tells what happens.
  void beginPageWork();
  const host = teammateHostHere({
    api: apiCall,
    fetchRaw,
    onSocketEvent: onTeammateEvent,
    // On this computer alone there is no service that knows them.
    me: isLocalContext() ? null : { userId: personId },
  });
  held = { personId, host };
  return host;
}
