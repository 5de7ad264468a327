// Asks the person's computer to search once more for a received ask.
import { useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { LookAgain } from '../docks/pieces/dock-props.ts';
import type { ThreadEnv } from '../thread-env.ts';

const log = createLogger('teammate');

export function useLookAgain({ t, tm, host, say }: ThreadEnv, r: ReceivedAsk): LookAgain {
  const [localAt, setLocalAt] = useState<number | null>(null);
  const [busy, setBusy] = useState(false);
  const told = Date.parse(r.target.lookAgain?.at ?? '');
  const since = Math.max(localAt ?? 0, told || 0) || null;
  const isAnswered = since !== null && r.target.offers.some(({ searchedAt }) => Date.parse(searchedAt) > since);

  async function lookAgain(words?: string): Promise<boolean> {
    if (busy) return false;
    setBusy(true);
    try {
      const { at } = await host.lookAgain(r, words);
      setLocalAt(Date.parse(at));
      return true;
    } catch (error) {
      log.warn('[look-again] not asked', { code: errCode(error) });
      say(t('teammate.again.failed'));
      return false;
    } finally {
      setBusy(false);
    }
  }

  return {
    available:
      host.caps.searchesHere ||
      tm.state.myDevices.some(({ kind, revokedAt }) => kind === 'agent' && !revokedAt),
    busy,
    phase: since === null || isAnswered ? 'idle' : 'looking',
    since,
    canShareFolder: host.caps.shareFolders,
    async shareFolder() {
      try {
        if (await host.addFolder({ workspaceIds: [r.workspaceId] })) await lookAgain();
      } catch (error) {
        log.warn('[look-again] no folder shared', { code: errCode(error) });
        say(t('teammate.again.noFolder'));
      }
    },
    lookAgain,
  };
}
