// Restarting the server, and waiting for it to come back.
import { useEffect, useRef, useState } from 'react';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { adminFetch } from '../requests/admin-fetch.ts';

/**
 * Asks for confirmation, posts the restart, then probes the health address each second until it
 * answers well or 30 seconds have passed. Throughout, null means success and a string says what
 * failed. Closing the section aborts one signal, which is passed to the question, ends the probing
 * and keeps a late outcome from being reported.
 */
const PROBE_MS = 1000;
const GIVES_UP_MS = 30_000;

export interface Restart {
  restart(): Promise<void>;
  isRestarting: boolean;
  error: string | null;
}

/** `refresh` is called once the server is back. */
export function useRestart(refresh: () => void): Restart {
  const [isRestarting, setRestarting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const closed = useRef<AbortController>(null);
  useEffect(() => {
    // Made in the effect and not once for the component, since an effect that runs again after its
    // cleanup needs a controller that isn't aborted.
    const end = new AbortController();
    closed.current = end;
    return () => end.abort();
  }, []);

  async function restart(): Promise<void> {
    const { signal } = closed.current!;
    const isSure = await showConfirmOverlay(
      'Active requests will be dropped; the supervisor will spin a fresh process.',
      { title: 'Restart this server pod now?', confirmLabel: 'Restart', danger: true, signal },
    );
    if (!isSure) return;
    setRestarting(true);
    const failure = await restartServer(signal).catch((thrown: unknown) =>
      thrown instanceof Error ? thrown.message : String(thrown),
    );
    // Nobody is left to tell, so neither state nor data is touched.
    if (signal.aborted) return;
    setRestarting(false);
    setError(failure);
    if (failure === null) refresh();
  }
  return { restart, isRestarting, error };
}

/** Answers why it isn't back; null when it is. */
async function restartServer(signal: AbortSignal): Promise<string | null> {
  const answer = await adminFetch('/api/v1/sys-admin/deployment/restart', { method: 'POST' });
  // A refusal ends it here, before any probe.
  if (!answer.ok) return `POST restart → ${answer.status} ${await answer.text().catch(() => '')}`;
  const isBack = await isHealthyAgain(signal);
  return isBack ? null : 'Server did not come back within 30s — check the supervisor manually.';
}

/** False when it hasn't answered well in time, or nobody waits any more. */
async function isHealthyAgain(signal: AbortSignal): Promise<boolean> {
  // Only the first `resolve` counts, so probes that overlap may each answer without harm.
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const end = new AbortController();
  const since = Date.now();
  const timer = setInterval(() => {
    // Checked before each probe, so a closed section is noticed at the next tick, within about a
    // second.
    if (signal.aborted || Date.now() - since > GIVES_UP_MS) return resolve(false);
    // Nobody answers while it is down.
    fetch(apiUrl('/api/v1/health'), { cache: 'no-store', signal: end.signal }).then(
      ({ ok }) => ok && resolve(true),
      () => {},
    );
  }, PROBE_MS);
  const isBack = await promise;
  clearInterval(timer);
  // Ends probes still hanging, once the outcome is known.
  end.abort();
  return isBack;
}
