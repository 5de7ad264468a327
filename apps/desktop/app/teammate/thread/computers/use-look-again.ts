// Asks the person's computer to search once more for a received ask.
import { useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { pickFailure } from '../../hosts/pick-failure.ts';
import type { LookAgain } from '../docks/pieces/dock-props.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { againPhase, LOOK_SLOW_MS, lookReach, lookSince } from './look-again.ts';
import { untilRead } from './until-read.ts';

const log = createLogger('teammate');

export function useLookAgain({ t, tm, host, say }: ThreadEnv, r: ReceivedAsk): LookAgain {
  const { state } = tm;
  const { searchesHere, shareFolders } = host.caps;
  /** By the service's clock, and how far this device's own is ahead of it. */
  const [asked, setAsked] = useState<{ at: number; ahead: number } | null>(null);
  const [busy, setBusy] = useState(false);
  /** A folder that was shared for this ask is being read. */
  const [isReadingFolder, setReadingFolder] = useState(false);
  const isShown = useIsShown();
  const since = lookSince(r, asked?.at ?? null);
  const computers = state.myDevices.filter(({ kind, revokedAt }) => kind === 'agent' && !revokedAt);
  const now = Date.now() - (asked?.ahead ?? 0);
  const phase = againPhase({
    r,
    localAt: asked?.at ?? null,
    reading: state.offers[r.target.id]?.state === 'loading',
    searchesHere,
    paused: state.paused,
    ...(computers.length > 0 && { mine: computers.some(({ online }) => online !== false) }),
    now,
  });
  useDrawnAgain(phase === 'looking' ? since! + LOOK_SLOW_MS - now : null);

  async function lookAgain(words?: string): Promise<boolean> {
    if (busy) return false;
    setBusy(true);
    try {
      const { at } = await host.lookAgain(r, words);
      setAsked({ at: Date.parse(at), ahead: Date.now() - Date.parse(at) });
      return true;
    } catch (error) {
      log.warn('[look-again] not asked', { code: errCode(error) });
      // Who has answered meanwhile needs no look any more.
      if (isShown()) say(t('teammate.again.failed'));
      return false;
    } finally {
      setBusy(false);
    }
  }

  /** Lets those ask there who ask now, and nobody else. Null when there is nothing new to look through. */
  async function shareForAsk(): Promise<FolderRule | null> {
    const firm = r.via === 'connection' ? r.connection?.id : undefined;
    const rule = await tm.actions.addFolder(firm || r.scope === 'self' ? null : r.workspaceId);
    if (!rule || !firm || rule.connectionIds?.includes(firm)) return rule;
    if (rule.addResult === 'already') {
      // Others share it: whether the firm may, too, is decided among the person's folders.
      say(t('teammate.again.firmMissing', { name: rule.name }));
      return null;
    }
    return tm.actions.updateFolder(rule.path, { connectionIds: [...(rule.connectionIds ?? []), firm] });
  }

  return {
    available: lookReach(state.people, searchesHere).able,
    busy,
    phase: isReadingFolder ? 'looking' : phase,
    since,
    canShareFolder: shareFolders,
    async shareFolder() {
      try {
        if (host.shareFolderForAsk) {
          const { folder, firmMissing } = await host.shareFolderForAsk(r);
          if (firmMissing) say(t('teammate.again.firmMissing', { name: folder.name }));
          return;
        }
        const rule = await shareForAsk();
        if (!rule) return;
        setReadingFolder(true);
        await untilRead(host, [rule.path]);
        await lookAgain();
      } catch (error) {
        log.warn('[look-again] no folder shared', { code: errCode(error) });
        say(t(pickFailure(error, 'teammate.again.noFolder')));
      } finally {
        setReadingFolder(false);
      }
    },
    lookAgain,
  };
}

/** Once that many milliseconds have passed; never for null. */
function useDrawnAgain(wait: number | null): void {
  const [, draw] = useState(0);
  const isWaiting = wait !== null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the wait is measured anew with each look.
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => draw((times) => times + 1), Math.max(0, wait!) + 50);
    return () => clearTimeout(timer);
  }, [isWaiting]);
}
