// The rules' views over samples: for tests in the browser and for /__kit. Ben and Chiara are at Ada's team, whose files may go
// without asking.
import type { ReactNode } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { sampleFolder } from '../../summon/folders/sample-folders.ts';
import { WORKSPACE } from '../../thread/scripted/records.ts';
import { type Script, type ScriptedHost, scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import { RulesLayer } from '../layer/rules-layer.tsx';
import { useRuleNames } from '../layer/use-rule-names.ts';

export function rulesHost(
  { autoSend = true, ...script }: Partial<Script> & { autoSend?: boolean } = {},
  members: Partial<TeammateHost> = {},
): ScriptedHost {
  const team = { id: WORKSPACE, name: 'Harbour Studio', kind: 'STANDARD', enabled: true } as const;
  const host: ScriptedHost = scriptedHost(
    {
      workspaces: [{ ...team, autoSendAllowed: autoSend, canChangeSettings: true, memberCount: 3 }],
      folders: ['Taxes', 'Leases', 'Contracts'].map((name) => sampleFolder(name)),
      ...script,
    },
    {
      async setTeamAutoSend(id, on) {
        host.calls.push(['setTeamAutoSend', id, on]);
        host.script.workspaces = host.script.workspaces.map((one) =>
          one.id === id ? { ...one, autoSendAllowed: on } : one,
        );
      },
      ...members,
    },
  );
  return host;
}

export interface ScriptedRulesProps {
  host: ScriptedHost;
  thread?: string;
  /** With the sheets that lie over the screen. */
  sheets?: boolean;
  children(env: ThreadEnv): ReactNode;
}

export function ScriptedRules({
  host,
  thread = 'self',
  sheets = true,
  children,
}: ScriptedRulesProps): ReactNode {
  return (
    <ScriptedThread host={host} thread={thread}>
      {(env) => (
        <>
          {sheets ? <RulesLayer {...env} /> : <Names env={env} />}
          {children(env)}
        </>
      )}
    </ScriptedThread>
  );
}

function Names({ env }: { env: ThreadEnv }): ReactNode {
  useRuleNames(env);
  return null;
}
