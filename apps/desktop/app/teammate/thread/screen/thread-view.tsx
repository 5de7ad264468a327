// The open thread: its rows, the dock in which the person decides, and the composer.
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useStore } from '../../../core/store.ts';
import { Composer } from '../composer/composer.tsx';
import { PendingClient } from '../connections/pending-client.tsx';
import { Dock } from '../docks/dock.tsx';
import { QueueCtx } from '../docks/pieces/dock-props.ts';
import { W3Slot } from '../extensions/layers.tsx';
import { threadExtItems, threadExtVersion } from '../extensions/registry.ts';
import { useEntrance } from '../rows/motion/entrance.ts';
import { ThreadRow } from '../rows/thread-row.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { dockFor } from '../view-model/dock.ts';
import { itemsOf } from '../view-model/items.ts';
import type { ThreadExtItem, ThreadItem } from '../view-model/thread.ts';
import { OwnerWelcome } from './owner-welcome.tsx';
import { ThreadHeader, type ThreadHeaderProps } from './thread-header.tsx';
import type { ShownAsk } from './use-linked-ask.ts';

export interface ThreadViewProps {
  env: ThreadEnv;
  decidedHere: Readonly<Record<string, AskDecision>>;
  /** The ask that a link has led to. */
  shown: ShownAsk | null;
  onBack?: () => void;
  onPerson: ThreadHeaderProps['onPerson'];
}

/** How many rows are drawn at first, and with each look further back. */
const SHOWN = 60;

/** One for each thread: give it the thread's key. */
export function ThreadView({ env, decidedHere, shown: linked, onBack, onPerson }: ThreadViewProps): ReactNode {
  const { t, th, tm } = env;
  // On this computer without a service there is nobody to ask; one's own files are found at once.
  const isAlone = isLocalContext();
  const isPending = th.kind === 'client' && th.connection?.status === 'PENDING';
  const items = useItems(env, decidedHere);
  const [shown, setShown] = useState(SHOWN);
  const entering = useEntrance(
    th.key,
    items.map(({ key }) => key),
  );
  const log = useRef<HTMLDivElement>(null);
  const [wanted, setWanted] = useState<string | null>(null);
  useEffect(() => {
    if (linked?.targetId) setWanted(linked.targetId);
  }, [linked]);
  const dock = dockOf(env, decidedHere, wanted);
  const lastKey = items.at(-1)?.key;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it follows what is last.
  useLayoutEffect(() => {
    log.current!.scrollTop = log.current!.scrollHeight;
  }, [lastKey]);

  const queue = useMemo(
    () =>
      dock && {
        name: dock.r.requester.displayName,
        q: { n: dock.queued + 1, i: dock.pos, next: () => setWanted(dock.next) },
      },
    [dock],
  );
  return (
    <section className="tt-thread" data-testid="teammate-thread" data-thread={th.key}>
      <ThreadHeader env={env} onBack={onBack} onPerson={onPerson} />
      <div ref={log} className="tt-log" role="log" aria-label={th.name}>
        {items.length > shown && (
          <Button onClick={() => setShown(shown + SHOWN)}>{t('teammate.thread.earlier')}</Button>
        )}
        {items.slice(-shown).map((item) => (
          <ThreadRow key={item.key} item={item} env={env} live={entering.get(item.key)} />
        ))}
        {th.key === 'self' && <OwnerWelcome {...env} />}
        {items.length === 0 && !isAlone && (
          <p className="tt-empty">
            {th.kind === 'self'
              ? t('teammate.thread.emptySelf')
              : t('teammate.thread.emptyLine', { name: th.name })}
          </p>
        )}
      </div>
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
      {isAlone && <W3Slot name="mineSearch" env={env} />}
      {isPending && <PendingClient env={env} />}
      {!th.askingDeviceId && !isAlone && !isPending && (
        <Composer env={env} items={items} hasDock={dock !== null} isBlocked={false} onAsked={() => {}} />
      )}
    </section>
  );
}

function useItems(
  { th, tm }: ThreadEnv,
  decidedHere: ThreadViewProps['decidedHere'],
): (ThreadItem | ThreadExtItem)[] {
  const version = useStore(threadExtVersion);
  const deviceId = tm.state.device?.id ?? null;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the areas tell when their items are others.
  return useMemo(() => {
    const now = Date.now();
    const added = threadExtItems(th, { now, deviceId });
    const items = itemsOf(th, { now, decidedHere });
    return added.length ? [...items, ...added].sort((a, b) => a.at - b.at) : items;
  }, [th, decidedHere, deviceId, version]);
}

function dockOf(
  { th, tm, host }: ThreadEnv,
  decidedHere: ThreadViewProps['decidedHere'],
  prefer: string | null,
) {
  const { device, offers, myDevices } = tm.state;
  return dockFor(th, {
    deviceId: device?.id ?? null,
    now: Date.now(),
    decidedHere,
    prefer,
    slots: offers,
    noAgent: !myDevices.some(({ kind, revokedAt }) => kind === 'agent' && !revokedAt),
    canAnswerHere: Boolean(host.sendChosenFiles),
  });
}
