// One row or dock on its own, over a scripted host: it gets the same as on the screen.
import type { ReactNode } from 'react';
import { useTeammate } from '../../model/use-teammate.ts';
import { type ConnectionsClient, NO_CONNECTIONS } from '../connections/connections-client.ts';
import { PreviewProvider } from '../previews/use-received-preview.tsx';
import '../screen/screen.css';
import { useDecisions } from '../screen/use-decisions.ts';
import { useThreadEnv } from '../screen/use-thread-env.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { threadsOf } from '../view-model/threads.ts';
import type { ScriptedHost } from './scripted-host.ts';

export interface ScriptedThreadProps {
  host: ScriptedHost;
  /** The thread's key; Ben's, unless another one is meant. */
  thread?: string;
  conn?: ConnectionsClient;
  /** Notes the doors that are opened, such as ["openThread", "self"], and keeps what a piece needs otherwise. */
  env?: Partial<ThreadEnv>;
  children(env: ThreadEnv): ReactNode;
}

export function ScriptedThread({
  host,
  thread = 'person:ben',
  conn = NO_CONNECTIONS,
  env: given,
  children,
}: ScriptedThreadProps): ReactNode {
  const tm = useTeammate(host);
  const th = threadsOf(tm.state, { now: Date.now(), connections: conn.list }).find(({ key }) => key === thread);
  const decisions = useDecisions(tm, host);
  const env = useThreadEnv(th, {
    tm,
    host,
    conn,
    decisions,
    openThread: (key, text) => void host.calls.push(['openThread', key, ...(text === undefined ? [] : [text])]),
    openSheet: (name) => void host.calls.push(['openSheet', name]),
    openYou: (section) => void host.calls.push(['openYou', section]),
  });
  // The model's first state has nothing to draw yet.
  return (
    env &&
    tm.state.phase === 'ready' && (
      <div className="tm" data-alone="">
        <PreviewProvider hostKey={host}>{children({ ...env, ...given })}</PreviewProvider>
      </div>
    )
  );
}
