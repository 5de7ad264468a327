// Reads how a workspace's sites are visited. Once figures have been shown, they stay until the next ones are here; those of
// another workspace never do, nor do those of other days where the next ones can't be read.
import { useEffect, useState } from 'react';
import type { WorkspaceActivity } from '#shared/service/activity.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { errText } from '../../core/service/network-error.ts';

export interface ActivityLoad {
  state: 'loading' | 'ready' | 'error';
  /** Newer figures are on their way. */
  busy: boolean;
  data: WorkspaceActivity | null;
  reload(): void;
}

const log = createLogger('ws-activity');

export function useWorkspaceActivity(workspaceId: string | null | undefined, days: number): ActivityLoad {
  const [round, setRound] = useState(0);
  const [known, setKnown] = useState<Known>(NOTHING);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again.
  useEffect(() => {
    if (!workspaceId) return;
    let isCurrent = true;
    setKnown((now) =>
      now.of === workspaceId && now.data ? { ...now, busy: true } : { ...NOTHING, of: workspaceId },
    );
    const given = { query: { days }, silent: true };
    ask('GET /workspaces/:workspace/activity', { workspace: workspaceId }, given).then(
      (data) => {
        if (isCurrent) setKnown({ of: workspaceId, days, state: 'ready', busy: false, data });
      },
      (error) => {
        if (!isCurrent) return;
        log.warn('read failed', errText(error, 'no reason given').slice(0, 120));
        setKnown((now) =>
          now.data && now.days === days
            ? { ...now, busy: false }
            : { ...NOTHING, of: workspaceId, state: 'error' },
        );
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [workspaceId, days, round]);
  const { state, busy, data } = known.of === workspaceId ? known : NOTHING;
  return { state, busy, data, reload: () => setRound((count) => count + 1) };
}

interface Known extends Omit<ActivityLoad, 'reload'> {
  /** Whose figures they are. */
  of: string | null;
  /** Of how many days. */
  days: number;
}

const NOTHING: Known = { of: null, days: 0, state: 'loading', busy: false, data: null };
