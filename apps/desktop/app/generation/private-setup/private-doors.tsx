// Stands over every screen and waits until Private Mode has something to ask or to say. Only then is the code for it loaded.
import { type ReactNode, useEffect, useState } from 'react';
import { type PrivateBlockedNotice, setPrivateBlockedHandler } from '../../core/ai/ai-gate.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { privateSetupRequest } from '../../core/private-mode/setup-request.ts';
import { useStore } from '../../core/store.ts';

const PrivateSetupHost = lazyNamed(() => import('./setup-host.tsx'), 'PrivateSetupHost');
const PrivateBlockedHost = lazyNamed(() => import('./blocked-host.tsx'), 'PrivateBlockedHost');

export function PrivateDoors(): ReactNode {
  const isAsked = useStore(privateSetupRequest, (request) => request !== null);
  const [wasAsked, setWasAsked] = useState(false);
  if (isAsked && !wasAsked) setWasAsked(true);
  const [first, setFirst] = useState<PrivateBlockedNotice | null>(null);
  useEffect(() => setPrivateBlockedHandler(setFirst), []);
  return (
    <>
      {wasAsked && <PrivateSetupHost />}
      {first && <PrivateBlockedHost first={first} />}
    </>
  );
}
