// The ways into a workspace as the service has them, and the changes that are made there, one at a time.

import { useEffect, useRef, useState } from 'react';
import type { WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { ask } from '../../../core/service/ask.ts';
import { reasonFor } from '../../../core/service/network-error.ts';
import { type Answer, useAnswer } from '../../../core/service/use-answer.ts';
import { useTranslation } from '../../../core/words/provider.tsx';

export interface AccessDoor {
  access: WorkspaceAccess;
  /** Something is being changed: nothing else is offered. */
  busy: boolean;
  /** What names the workspace in a route. */
  here: { workspace: string };
  /** Runs one change. `fallback` names the text for a failure without words. True when it was made. */
  run(change: () => Promise<void>, fallback: string): Promise<boolean>;
  /** Shows what an answer said. */
  show(part: Partial<WorkspaceAccess>): void;
  reload(): Promise<void>;
}

export function useAccess(workspaceId: string): Answer<AccessDoor> {
  const { t } = useTranslation();
  const here = { workspace: workspaceId };
  const read = () => ask('GET /workspaces/:workspace/access', here);
  const loaded = useAnswer('workspace-access', workspaceId, read, t('wss.loadFailed'));
  const [shown, setShown] = useState<WorkspaceAccess | null>(null);
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const { answer: fresh, again } = loaded;
  useEffect(() => setShown(fresh ?? null), [fresh]);
  if (!fresh) return { ...loaded, answer: undefined };

  const run = async (change: () => Promise<void>, fallback: string): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    try {
      await change();
      return true;
    } catch (error) {
      showToast(reasonFor(error, t(fallback)), { kind: 'error' });
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  const door: AccessDoor = {
    busy,
    run,
    reload: again,
    access: shown ?? fresh,
    here,
    show: (part) => setShown((now) => ({ ...(now ?? fresh), ...part })),
  };
  return { ...loaded, answer: door };
}
