// Whether a workspace can have the address that somebody is typing. The service is asked once per pause.
import { useEffect, useState } from 'react';
import type { AddressCheck } from '#shared/service/workspace-admin.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

export interface AddressState {
  state: 'idle' | 'invalid' | 'checking' | 'available' | 'unavailable';
  reason?: string;
  /** Free addresses that could do instead. */
  suggestions: string[];
}

export const PAUSE_MS = 300;
/**
 * One shared object, so setting it again while already idle is no change for React.
 */
const IDLE: AddressState = { state: 'idle', suggestions: [] };

const log = createLogger('ws-settings');

export function useAddressCheck(
  address: string,
  { id, slug }: Pick<WorkspaceSummary, 'id' | 'slug'>,
): AddressState {
  const { t } = useTranslation();
  const [check, setCheck] = useState(IDLE);
  useEffect(() => {
    // The workspace's own address needs no check. The early returns leave no timer behind, and the
    // cleanup of the previous run has already dropped the older one.
    if (!slug || address === slug) return setCheck(IDLE);
    if (!address) return setCheck({ state: 'invalid', reason: t('wss.general.slugRequired'), suggestions: [] });
    setCheck({ state: 'checking', suggestions: [] });
    // Clearing the timer can't call back a request that has left. This flag discards its late
    // answer, so a slow reply for `ab` can't overwrite the state for `abc`.
    let isLatest = true;
    const timer = setTimeout(async () => {
      const next = await ask(address, id);
      if (isLatest) setCheck(next);
    }, PAUSE_MS);
    return () => {
      isLatest = false;
      clearTimeout(timer);
    };
  }, [address, id, slug, t]);
  return check;
}

/**
 * Doesn't reject: a failed request comes back as idle, so the typed address is shown neither as
 * free nor as taken.
 */
async function ask(address: string, id: string): Promise<AddressState> {
  try {
    const query = new URLSearchParams({ slug: address, excludeId: id });
    const answer = await apiFetch<AddressCheck>('GET', `/workspaces/slug-available?${query}`, undefined, {
      silent: true,
    });
    if (answer.available) return { state: 'available', suggestions: [] };
    // The wording of the reason picks the state. One that contains "reserved" gives `invalid`;
    // "already taken" or no reason at all gives `unavailable`.
    const { reason, suggestions } = answer;
    return {
      state: /reserved|character/i.test(reason ?? '') ? 'invalid' : 'unavailable',
      reason,
      suggestions: Array.isArray(suggestions) ? suggestions : [],
    };
  } catch (error) {
    log.warn('[ws-settings] slug check failed', String(error).slice(0, 80));
    return IDLE;
  }
}
