// The open thread: its rows, the dock in which the person decides, and the composer.
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { BlockedFoot } from '../blocking/blocked-foot.tsx';
import { useBlocks } from '../blocking/blocks-store.ts';
import { Composer } from '../composer/composer.tsx';
import { PendingClient } from '../connections/pending-client.tsx';
import { Dock } from '../docks/dock.tsx';
import { QueueCtx } from '../docks/pieces/dock-props.ts';
import { W3Slot } from '../extensions/layers.tsx';
import { ThreadNotices } from '../notices/thread-notices.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { dockFor } from '../view-model/dock.ts';
import type { OwnerItem } from '../view-model/thread.ts';
import { ThreadHeader, type ThreadHeaderProps } from './thread-header.tsx';
import { ThreadLog, useThreadRows } from './thread-log.tsx';
import { liftToasts } from './toast-place.ts';
import type { ShownAsk } from './use-linked-ask.ts';

export interface ThreadViewProps {
  env: ThreadEnv;
  decidedHere: Readonly<Record<string, AskDecision>>;
  /** The ask that a link has led to. */
  shown: ShownAsk | null;
  /** No other thread comes in its place by itself. */
  isSettled: boolean;
  onBack?: () => void;
  onPerson: ThreadHeaderProps['onPerson'];
}

/** One for each thread: give it the thread's key. */
export function ThreadView(props: ThreadViewProps): ReactNode {
  const { env, decidedHere, shown, isSettled, onBack, onPerson } = props;
  const { th, tm } = env;
  const rows = useThreadRows(env, decidedHere);
  const [wanted, setWanted] = useState<string | null>(null);
  useEffect(() => {
    if (shown?.targetId) setWanted(shown.targetId);
  }, [shown]);
  const dock = useDock(env, decidedHere, wanted);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another dock has other buttons.
  useEffect(liftToasts, [dock]);
  const mayWrite = isSettled && dock === null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is asked once: a dock that closes has its own place to go back to.
  useEffect(() => {
    if (mayWrite) writeHere();
  }, [isSettled]);
  const last = rows.items.at(-1);
  const isBelowAsk = last?.type === 'ask-in' && (last as OwnerItem).r.target.id === dock?.r.target.id;
  const queue = useMemo(
    () =>
      dock && {
        name: dock.r.requester.displayName,
        words: isBelowAsk ? null : dock.r.text || null,
        q: { n: dock.queued + 1, i: dock.pos, next: () => setWanted(dock.next) },
      },
    [dock, isBelowAsk],
  );
  return (
    <section className="tt-thread" data-testid="teammate-thread" data-thread={th.key}>
      <ThreadHeader env={env} onBack={onBack} onPerson={onPerson} />
      <ThreadLog env={env} rows={rows} />
      <ThreadNotices env={env} />
      <QueueCtx value={queue}>
        {dock && (
          <Dock
            key={dock.r.target.id}
            shape={dock.shape}
            r={dock.r}
            env={env}
            isNew
            keyBlocked={tm.state.keyWarnings.some(({ userId }) => userId === dock.r.requester.userId)}
            onFold={() => setWanted(null)}
          />
        )}
      </QueueCtx>
      <W3Slot name="composer" env={env} />
      <ThreadFoot env={env} items={rows.items} hasDock={dock !== null} />
    </section>
  );
}

/** Whoever opens a thread writes at once. A field elsewhere keeps the keyboard, and no phone's keyboard comes up by itself. */
function writeHere(): void {
  const { activeElement: now, body } = document;
  const isFree = !now || now === body || now.closest('.tt-side') !== null;
  if (!isFree || isDialogOpen() || matchMedia('(pointer: coarse)').matches) return;
  document.querySelector<HTMLElement>('.tt-composer textarea')?.focus({ preventScroll: true });
}

/** Where the person asks, as far as there is somebody to ask. */
function ThreadFoot(props: Pick<Parameters<typeof Composer>[0], 'env' | 'items' | 'hasDock'>): ReactNode {
  const { env } = props;
  const { askingDeviceId, kind, connection, userId } = env.th;
  const { store, list } = useBlocks(env.host);
  // One's own files are found at once, where no other computer of one's own could have more.
  if (isLocalContext() || (kind === 'self' && searchesAlone(env)))
    return <W3Slot name="mineSearch" env={env} />;
  if (kind === 'client' && connection?.status === 'PENDING') return <PendingClient env={env} />;
  if (list?.some((one) => one.userId === userId)) return <BlockedFoot env={env} store={store} />;
  if (env.th.hasLeft) return <LeftFoot env={env} />;
  return !askingDeviceId && <Composer {...props} isBlocked={false} onAsked={() => {}} />;
}

function LeftFoot({ env: { t, th, tm, conn } }: { env: ThreadEnv }): ReactNode {
  const { workspaces, workspaceId } = tm.state;
  const team = workspaces.find(({ id }) => id === workspaceId)?.name ?? '';
  const isPerson = th.kind === 'person';
  // Somebody of another team of the person's may have asked: they have left none.
  const wasHere = [...th.sent, ...th.received].some((ask) => ask.workspaceId === workspaceId);
  // Until the connections have been read, none is over.
  if (isPerson ? !wasHere : !conn.available) return null;
  return (
    <p className="tt-left" data-testid="teammate-left">
      {isPerson
        ? t('teammate.thread.left', { name: th.name, team })
        : t('teammate.conn.over', { name: th.name })}
    </p>
  );
}

function searchesAlone({ host, tm }: ThreadEnv): boolean {
  const { device, myDevices } = tm.state;
  const others = myDevices.filter(
    ({ id, kind, revokedAt }) => kind === 'agent' && !revokedAt && id !== device?.id,
  );
  return Boolean(host.mine) && others.length === 0;
}

function useDock(
  { th, tm, host }: ThreadEnv,
  decidedHere: ThreadViewProps['decidedHere'],
  prefer: string | null,
) {
  const { device, offers, myDevices } = tm.state;
  return useMemo(
    () =>
      dockFor(th, {
        deviceId: device?.id ?? null,
        now: Date.now(),
        decidedHere,
        prefer,
        slots: offers,
        noAgent: !myDevices.some(({ kind, revokedAt }) => kind === 'agent' && !revokedAt),
        canAnswerHere: Boolean(host.sendChosenFiles),
      }),
    [th, device, decidedHere, prefer, offers, myDevices, host],
  );
}
