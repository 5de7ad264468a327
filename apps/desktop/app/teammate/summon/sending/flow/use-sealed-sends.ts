// Sends the person's files sealed to teammates, and follows each until it is there. What went to somebody once doesn't go
// again, unless it was taken back, has failed, or is another file by now.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { OwnSend, OwnSendStatus } from '#shared/teammate/records/own-sends.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { useTranslation } from '../../../../core/words/provider.tsx';
import { playHaptic } from '../../../companion/sensory/browser-haptics.ts';
import type { TeammateHost } from '../../../hosts/teammate-host.ts';
import { refusalReason } from '../../../thread/sending/refusals.ts';
import type { Recipient } from '../../people/recipients.ts';
import { noteTaken, whileNoted } from '../cut-short.ts';
import { requestIds } from '../request-ids.ts';
import { followUnseen } from '../unseen-sends.ts';
import { isNetworkCut, untilOnline } from './network-cut.ts';
import { type Delivered, type SealedOutcome, sealSend } from './seal-send.ts';
import {
  newProgress,
  onStatus,
  type ProgressView,
  type SendProgress,
  underWay,
  viewOf,
  withoutRequest,
} from './send-progress.ts';

export interface SendOutcome extends SealedOutcome {
  /** The computer knows of private details, or hasn't read all of it yet: nothing of such a file has gone. */
  needsConfirm: boolean;
}

export interface SealedSends {
  progress: ProgressView | null;
  /** Those to whom the last files have gone, and when. */
  last: { recipients: string[]; at: number };
  /** `label` says in words to whom it goes. */
  send(
    rows: readonly FindRow[],
    to: readonly Recipient[],
    label: string,
    confirmed: boolean,
  ): Promise<SendOutcome>;
  /** Takes back what is still here; null when nothing is. */
  undo: (() => void) | null;
  /** Ends what takes long and is on its way; null when nothing is. */
  stop: (() => void) | null;
  /** Sends once more what has failed; null when nothing has, or something is still on its way. */
  again: (() => void) | null;
  forget(): void;
}

const TRIES = 3;
const WAIT_MS = 30_000;
/** Less is there before anybody could stop it. */
const LONG_BYTES = 10_000_000;
const LONG_FILES = 10;
const log = createLogger('summon');

/** `isShown`: somebody sees what becomes of them. */
export function useSealedSends(host: TeammateHost, isShown: boolean): SealedSends {
  const { t } = useTranslation();
  const [progress, setProgress] = useState<SendProgress | null>(null);
  const delivered = useRef<Delivered>(new Map());
  const versions = useRef(new Map<string, string>());
  const isLong = useRef(false);
  const last = useRef<SealedSends['last']>({ recipients: [], at: 0 });
  const given = useRef<Parameters<SealedSends['send']> | null>(null);
  /** What each request sends, and to whom. */
  const requests = useRef(new Map<string, { ref: string; key: string; name: string }>());
  const unseen = useRef<((status: OwnSendStatus) => void)[]>([]);
  const latest = useRef({ t, progress });
  latest.current = { t, progress };

  /** What is still on its way, and shown no longer. */
  const leave = useCallback((): void => {
    const { t: words, progress: going } = latest.current;
    const left = going ? underWay(going) : [];
    if (!going || left.length === 0) return;
    const files = new Map(left.map(({ id }) => [id, requests.current.get(id)?.name ?? '']));
    const held = left.flatMap(({ id, stage }) => (stage === 'holding' ? [id] : []));
    unseen.current.push(followUnseen(host, words, { to: going.to, files, held }));
  }, [host]);
  useEffect(() => (isShown ? leave : undefined), [isShown, leave]);

  const [ids] = useState(requestIds);
  const hear = useCallback(
    (status: OwnSendStatus): void => {
      const request = requests.current.get(status.clientRequestId);
      if (!request) return;
      ids.hear(status);
      if (status.stage === 'failed' || status.stage === 'stopped' || status.missed)
        delivered.current.get(request.key)?.delete(request.ref);
      setProgress((now) => now && onStatus(now, status));
    },
    [ids],
  );
  useEffect(
    () => host.subscribe((event) => event.type === 'mine-send-status' && hear(event.status)),
    [host, hear],
  );

  const send = useCallback<SealedSends['send']>(
    async (rows, to, label, confirmed) => {
      for (const { ref, modifiedAt = '' } of rows) {
        if (versions.current.get(ref) !== modifiedAt)
          for (const refs of delivered.current.values()) refs.delete(ref);
        versions.current.set(ref, modifiedAt);
      }
      leave();
      given.current = [rows, to, label, confirmed];
      last.current = { recipients: to.flatMap(({ userId }) => userId ?? []), at: Date.now() };
      const bytes = rows.reduce((sum, { sizeBytes = 0 }) => sum + sizeBytes, 0);
      isLong.current = rows.length * to.length > LONG_FILES || bytes > LONG_BYTES;
      const orders = new Map<string, OwnSend>();
      const together = rows.length > 1 && { batchId: crypto.randomUUID() };
      for (const { key, to: address, workspaceId } of to) {
        for (const { ref, name, modifiedAt = '' } of rows) {
          if (delivered.current.get(key)?.has(ref)) continue;
          const clientRequestId = ids.idFor(`${key} ${ref} ${modifiedAt}`);
          orders.set(`${key} ${ref}`, {
            ref,
            to: address,
            workspaceId,
            clientRequestId,
            confirmed,
            ...together,
          });
          requests.current.set(clientRequestId, { ref, key, name });
        }
      }
      const sent = [...orders.values()].map((order) => [order.clientRequestId, order.ref] as const);
      setProgress(newProgress(label, new Map(sent)));
      if (sent.length === 0) showToast(latest.current.t('teammate.w3.send.hasIt', { name: label }));
      let needsConfirm = false;
      const refsOf = ({ key }: Recipient) =>
        rows.flatMap(({ ref }) => (orders.has(`${key} ${ref}`) ? [ref] : []));
      const noted = { refs: new Map(to.map((one) => [one.key, refsOf(one)])), confirmed };
      const outcome = await whileNoted(noted, (done) =>
        sealSend({
          to,
          refs: rows.map(({ ref }) => ref),
          done: delivered.current,
          async send(ref, { key }) {
            const order = orders.get(`${key} ${ref}`)!;
            try {
              await patiently(() => host.mine!.send!(order));
              noteTaken(key, ref);
            } catch (error) {
              const code = errCode(error);
              log.warn('[send] failed', { road: 'tiravel', code });
              const { clientRequestId } = order;
              const status = { clientRequestId, stage: 'failed', reason: refusalReason(code) } as const;
              for (const tell of unseen.current) tell(status);
              // The person is asked: nothing has failed.
              if (code === 'NEEDS_CONFIRM') {
                needsConfirm = true;
                setProgress((now) => now && withoutRequest(now, clientRequestId));
              } else hear(status);
              throw error;
            } finally {
              done(key, ref);
            }
          },
        }),
      );
      if (sent.length > 0 && outcome.reached.length > 0) playHaptic('generic');
      return { ...outcome, needsConfirm };
    },
    [host, hear, leave, ids],
  );

  const { mine } = host;
  const [held, sending] = (['holding', 'sending'] as const).map((wanted) =>
    [...(progress?.stage ?? [])].filter(([, { stage }]) => stage === wanted).map(([id]) => id),
  ) as [string[], string[]];
  const undo = (): void => {
    for (const id of held) void mine?.undo?.(id).catch(() => {});
  };
  const stop = (): void => {
    for (const id of [...held, ...sending]) void mine?.stop?.(id).catch(() => {});
  };
  const view = progress && viewOf(progress);
  const again = async (): Promise<void> => {
    const [rows, to, label, confirmed] = given.current!;
    const failed = rows.filter(({ ref }) => view!.retry.includes(ref));
    const { needsConfirm } = await send(failed, to, label, confirmed);
    if (needsConfirm) showToast(t('teammate.w3.send.cutShortPrivate'));
  };
  return {
    progress: view,
    last: last.current,
    send,
    undo: held.length > 0 && mine?.undo ? undo : null,
    stop: sending.length > 0 && isLong.current && mine?.stop ? stop : null,
    // What was taken back stays with the person, whoever else the file failed to reach.
    again: view && view.retry.length > 0 && view.stopped === 0 ? () => void again() : null,
    forget: useCallback(() => setProgress(null), []),
  };
}

/** The same request may arrive twice: it is one. */
async function patiently(send: () => Promise<void>): Promise<void> {
  for (let left = TRIES - 1; ; left--) {
    try {
      return await send();
    } catch (error) {
      if (left === 0 || !isNetworkCut(error)) throw error;
      await untilOnline(WAIT_MS);
    }
  }
}
