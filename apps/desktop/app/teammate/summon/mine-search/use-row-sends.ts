// What has become of each found file that was sent from its row.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { refusalReason } from '../../thread/sending/refusals.ts';
import { noteSentTo } from '../sending/sent-to.ts';
import { followUnseen } from '../sending/unseen-sends.ts';
import type { PickerPerson } from './picker-data.ts';

export interface RowPress {
  /**
   * Also sent along as clientRequestId, which is how later status events find their press.
   */
  id: string;
  /** The file's. */
  name: string;
  stage: OwnSendStatus['stage'];
  to: PickerPerson;
  /** Since when it can be undone. */
  heldAt: number;
  reason?: string;
}

export interface RowSends {
  byRef: ReadonlyMap<string, RowPress>;
  /** Whether it was taken. */
  send(row: FindRow, to: PickerPerson, confirmed: boolean): Promise<boolean>;
  /** Whether it was still here. */
  undo(ref: string): Promise<boolean>;
  stop(ref: string): void;
  clear(ref: string): void;
}

/** The computer knows of private details that the row doesn't tell yet. */
export const NEEDS_CONFIRM = 'needs-confirm';
const log = createLogger('TeammateMine');

/**
 * Keeps one press per file. A send writes it at once as holding, status events from the host move
 * it on by id, and undo or clear removes it.
 */
export function useRowSends(host: TeammateHost): RowSends {
  const { mine } = host;
  const { t } = useTranslation();
  const [byRef, setByRef] = useState<ReadonlyMap<string, RowPress>>(new Map());
  /** The computer reads a file before it takes it. */
  const taking = useRef(new Map<string, Promise<void>>());
  // Looks the press up by id and not by ref: when a file is sent a second time, late news of the
  // first sending finds nothing and can't overwrite the new press.
  const change = useCallback((id: string, news: Partial<RowPress> | null): void => {
    setByRef((now) => {
      const [ref, press] = [...now].find(([, one]) => one.id === id) ?? [];
      // The same map is returned, so unknown news causes no change of state.
      if (ref === undefined) return now;
      const next = new Map(now);
      if (news) next.set(ref, { ...press!, ...news });
      else next.delete(ref);
      return next;
    });
  }, []);
  useEffect(
    () =>
      host.subscribe((event) => {
        if (event.type !== 'mine-send-status') return;
        const { clientRequestId, stage, reason } = event.status;
        // Each holding event restarts the time from which undo counts; for other stages this is
        // false, which spreads to nothing and leaves heldAt as it was.
        const since = stage === 'holding' && { heldAt: Date.now() };
        change(clientRequestId, { stage, ...since, ...(reason && { reason }) });
      }),
    [host, change],
  );
  // Refreshed at each render, because the cleanup below would otherwise see the empty map of the
  // first one.
  const latest = useRef({ t, byRef });
  latest.current = { t, byRef };
  useEffect(
    () => () => {
      const { t: words, byRef: all } = latest.current;
      for (const { id, name, stage, to } of all.values()) {
        // Only sendings still on their way are handed over when the rows go away; those that ended
        // have nothing left to follow.
        if (stage !== 'holding' && stage !== 'sending') continue;
        const files = new Map([[id, name]]);
        followUnseen(host, words, { to: to.displayName, files, held: stage === 'holding' ? [id] : [] });
      }
    },
    [host],
  );
  const idOf = (ref: string) => byRef.get(ref)?.id;
  return {
    byRef,
    async send({ ref, name }, to, confirmed) {
      const id = crypto.randomUUID();
      // Set before the host is called, so that a status event arriving during the call already
      // finds its press. It replaces an earlier press of the same file.
      setByRef((now) => new Map(now).set(ref, { id, name, stage: 'holding', to, heldAt: Date.now() }));
      const { userId, workspaceId } = to;
      try {
        // The promise is kept until it settles so that undo can wait for it.
        const taken = mine!.send!({ ref, to: { userId }, workspaceId, clientRequestId: id, confirmed });
        taking.current.set(id, taken);
        await taken;
        noteSentTo([`p:${userId}`]);
        return true;
      } catch (error) {
        const code = errCode(error);
        log.warn('[mine-send] not taken', { code });
        // This code keeps a reason of its own because retry looks for it to mark the file as held
        // back.
        const reason = code === 'NEEDS_CONFIRM' ? NEEDS_CONFIRM : refusalReason(code);
        change(id, { stage: 'failed', reason });
        return false;
      } finally {
        taking.current.delete(id);
      }
    },
    async undo(ref) {
      const id = idOf(ref);
      if (!id || !mine?.undo) return false;
      // Taken back earlier, it would still go.
      await taking.current.get(id)?.catch(() => {});
      // A failed undo counts as not taken back: the press stays and goes on showing its stage.
      const isBack = await mine.undo(id).catch(() => false);
      if (isBack) change(id, null);
      return isBack;
    },
    // Changes no stage itself; the row moves on when the host reports a new status.
    stop(ref) {
      const id = idOf(ref);
      if (id) mine?.stop?.(id).catch((error) => log.warn('[mine-send] not stopped', { code: errCode(error) }));
    },
    // Forgets the press here only and tells the host nothing; later news under its id is ignored.
    clear(ref) {
      const id = idOf(ref);
      if (id) change(id, null);
    },
  };
}
