// Whether a workspace can have the address that somebody is typing. The service is asked once per pause.
import { useEffect, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';

export interface AddressState {
  state: 'idle' | 'invalid' | 'checking' | 'available' | 'unavailable';
  reason?: string;
  /** Free addresses that could do instead. */
  suggestions: string[];
}

/**
 * Letters typed less than 300 ms apart restart the wait and lead to one question.
 */
export const PAUSE_MS = 300;
const IDLE: AddressState = { state: 'idle', suggestions: [] };
const CHECKING: AddressState = { state: 'checking', suggestions: [] };

const log = createLogger('ws-settings');

/** Without a workspace, the address is for a new one. */
export function useAddressCheck(
  address: string,
  workspace?: Pick<WorkspaceSummary, 'id' | 'slug'>,
): AddressState {
  // Without a workspace both are undefined, so a typed address differs from `slug` and nothing is
  // excluded from the check.
  const { id, slug } = workspace ?? {};
  const { t } = useTranslation();
  const [answer, setAnswer] = useState(CHECKING);
  const isNew = slug !== '' && address !== slug;
  // The workspace's own address and an emptied field aren't worth a question: with the slug
  // 'studio', typing 'studio' again gives the idle state.
  const isAsked = isNew && address !== '';
  useEffect(() => {
    if (!isAsked) return;
    setAnswer(CHECKING);
    // Clearing the timer can't stop a question that is already on its way. This flag drops its
    // answer, so a slow reply for 'qua' can't replace the one for 'quay'.
    let isLatest = true;
    const timer = setTimeout(async () => {
      const next = await check(address, id);
      if (isLatest) setAnswer(next);
    }, PAUSE_MS);
    return () => {
      isLatest = false;
      clearTimeout(timer);
    };
  }, [address, id, isAsked]);
  if (isAsked) return answer;
  // An emptied field is a mistake for an existing workspace, but just a form not filled in yet for
  // a new one.
  return isNew && workspace
    ? { state: 'invalid', reason: t('wss.general.slugRequired'), suggestions: [] }
    : IDLE;
}

async function check(address: string, id?: string): Promise<AddressState> {
  try {
    const query = { slug: address, excludeId: id };
    const answer = await ask('GET /workspaces/slug-available', {}, { query, silent: true });
    if (answer.available) return { state: 'available', suggestions: [] };
    const { reason, suggestions } = answer;
    // The reason's wording decides: one that mentions 'reserved' or 'character' means the address
    // can't be used as typed, any other or none means unavailable.
    return {
      state: /reserved|character/i.test(reason ?? '') ? 'invalid' : 'unavailable',
      reason,
      suggestions: Array.isArray(suggestions) ? suggestions : [],
    };
  } catch (error) {
    log.warn('[ws-settings] slug check failed', error);
    // A failed check says nothing about the address, so it ends as idle and not as unavailable.
    return IDLE;
  }
}
