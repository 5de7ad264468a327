// What the teammate's screens work with: one host for the person, for as long as the page lives. The second opening has everything
// at hand.
import { useEffect, useState } from 'react';
import { isLocalContext } from '../../core/host/host.ts';
import { apiCall } from '../../core/service/api-client.ts';
import { onTeammateEvent } from '../../editor/sync/sync-client.ts';
import { teammateHostHere } from '../../teammate/hosts/host-here.ts';
import { fetchRaw } from '../../teammate/transfer/sending/raw-requests.ts';
import { beginPageWork } from '../open-page/page-work.ts';

type Host = Awaited<ReturnType<typeof teammateHostHere>>;

let held: { personId: string; host: Promise<Host> } | null = null;

/** Null without a person, and until it is there. */
export function useTeammateHost(personId: string | null): Host {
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
