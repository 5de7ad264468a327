// The ways into a workspace as the service has them, and the changes that are made there, one at a time.
import { useEffect, useRef, useState } from 'react';
import type { WorkspaceAccess } from '#shared/service/workspace-admin.ts';
import { type Loaded, useLoaded } from '../../../accounts/gates/use-loaded.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { apiFetch } from '../../../core/service/api-client.ts';
import { errText } from '../../../core/service/network-error.ts';
import { useTranslation } from '../../../core/words/provider.tsx';

export interface AccessDoor {
  access: WorkspaceAccess;
  /** Something is being changed: nothing else is offered. */
  busy: boolean;
  /** Sends a request below the workspace's route. */
  ask<T>(method: string, below: string, body?: object): Promise<T>;
  /** Runs one change. `fallback` names the text for a failure without words. True when it was made. */
  run(change: () => Promise<void>, fallback: string): Promise<boolean>;
  /** Shows what an answer said. */
  show(part: Partial<WorkspaceAccess>): void;
  reload(): Promise<void>;
}

export function useAccess(workspaceId: string): Loaded<AccessDoor> & { reload(): Promise<void> } {
  const { t } = useTranslation();
  const route = `/workspaces/${encodeURIComponent(workspaceId)}`;
  const loaded = useLoaded(() => apiFetch<WorkspaceAccess>('GET', `${route}/access`));
  const [shown, setShown] = useState<WorkspaceAccess | null>(null);
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);
  const fresh = loaded.kind === 'ready' ? loaded.value : null;
  useEffect(() => setShown(fresh), [fresh]);
  const { reload } = loaded;
  if (loaded.kind !== 'ready') return loaded;

  const run = async (change: () => Promise<void>, fallback: string): Promise<boolean> => {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    try {
      await change();
      return true;
    } catch (error) {
      showToast(errText(error, t(fallback)), { kind: 'error' });
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  const door: AccessDoor = {
    busy,
    run,
    reload,
    access: shown ?? loaded.value,
    ask: (method, below, body) => apiFetch(method, route + below, body, { noRetry: true }),
    show: (part) => setShown((now) => ({ ...(now ?? loaded.value), ...part })),
  };
  return { kind: 'ready', value: door, reload };
}
