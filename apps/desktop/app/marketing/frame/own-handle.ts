// The name by which the person who is signed in is known to others: the address of their own workspace.
import { useEffect, useState } from 'react';
import { personalHandleOf } from '../../core/account/handle.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiBase } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';

const log = createLogger('own-handle');

export interface OwnHandle {
  handle: string | null;
  /** It is known whether they have one. */
  settled: boolean;
}

/** While only their name has changed, the last answer stands. */
export function useOwnHandle(userId: string | null | undefined, displayName?: string | null): OwnHandle {
  const [known, setKnown] = useState<{ key: string; handle: string | null }>({ key: '', handle: null });
  const key = userId ? `${userId}\0${displayName ?? ''}` : '';
  useEffect(() => {
    if (!key) return;
    let isCurrent = true;
    void readWorkspaces().then((list) => {
      const handle = personalHandleOf(list);
      if (log.isEnabled('debug')) log.debug('[own-handle] resolved', { found: handle !== null });
      if (isCurrent) setKnown({ key, handle });
    });
    return () => {
      isCurrent = false;
    };
  }, [key]);
  const isOwn = Boolean(userId) && known.key.startsWith(`${userId}\0`);
  return isOwn ? { handle: known.handle, settled: true } : { handle: null, settled: false };
}

async function readWorkspaces(): Promise<unknown> {
  try {
    const response = await fetch(`${apiBase()}/workspaces`, {
      credentials: 'include',
      headers: credentialHeaders(),
    });
    if (response.ok) return await response.json();
    log.warn('[own-handle] workspaces refused', response.status);
  } catch {
    log.warn('[own-handle] workspaces request failed');
  }
  return null;
}
