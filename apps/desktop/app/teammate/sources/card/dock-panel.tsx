// The card in place of the dock whose ask found nothing, and after its look in the thread.
import { type ReactNode, useCallback, useEffect } from 'react';
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { Shell } from '../../thread/docks/pieces/shell.tsx';
import type { SlotProps } from '../../thread/extensions/extension.ts';
import { Row } from '../../thread/rows/row.tsx';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import type { ThreadExtItem } from '../../thread/view-model/thread.ts';
import { useSourcesHost } from '../hosts/choose-host.ts';
import { dropAfterLook, isPayload, keepAfterLook, payloadOf, type SourcesPayload } from './after-look.ts';
import { type DockFrame, LookElsewhereCard } from './look-elsewhere-card.tsx';

/** Draws nothing where nothing can be looked through. */
export function SourcesDockPanel({ env, r, onClose }: SlotProps): ReactNode {
  const host = useSourcesHost(env.host);
  // False for a missing ask as well as for a decided one, which may happen while the card is open.
  const isOpen = r !== undefined && isUndecided(r.target);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it closes once.
  useEffect(() => {
    if (!isOpen) onClose?.();
  }, [isOpen]);
  // A key warning for the person who asked blocks sending; the card can still look and be closed.
  const isBlocked = env.tm.state.keyWarnings.some(({ userId }) => userId === r?.requester.userId);
  const target = r?.target.id ?? '';
  // To React a new function is a new component, and everything inside the frame would be built
  // anew, focus included. So it changes only with the target or the block.
  const Frame: DockFrame = useCallback(
    ({ labelId, foot, children }) => (
      <Shell isNew={false} leaving={false} labelId={labelId} target={target} keyBlocked={isBlocked} foot={foot}>
        {children}
      </Shell>
    ),
    [target, isBlocked],
  );
  // Stands after the hooks, which have to run in the same order on each render.
  if (!host || !isOpen) return null;
  const { t, tm, say, decided } = env;

  async function notHere(ask: ReceivedAsk): Promise<void> {
    try {
      // A stale answer means that the ask was decided before. That is said, and the dock still
      // goes on as decided. If the call throws, nothing is reported as decided; the panel just
      // closes.
      const answer = await tm.actions.decide(ask, 'not-here');
      if (answer === 'stale') say(t('teammate.requests.alreadyAnswered'));
      decided(ask.target.id, 'not-here');
    } catch {
      say(t('teammate.requests.decideFailed'));
      onClose?.();
    }
  }

  return (
    <LookElsewhereCard
      host={host}
      payload={payloadOf(r)}
      layout="dock"
      Frame={Frame}
      team={teamOf(env, payloadOf(r))}
      isBlocked={isBlocked}
      onSent={(title) => {
        // From here on sourcesExtItems gives an item for this target, and the question about its
        // folder can be shown in the thread. A title of null is left out of what decided gets.
        keepAfterLook(target, 'sent');
        decided(target, 'send', title === null ? undefined : { title });
      }}
      onNotHere={() => void notHere(r)}
      onDone={(why) => {
        // Without a word here the card would vanish for no visible reason, since it closes itself
        // when there is nowhere to look.
        if (why === 'nowhere') say(t('teammate.w3.sources.cant'));
        onClose?.();
      }}
    />
  );
}

export interface SourcesExtItemProps {
  item: ThreadExtItem;
  env: ThreadEnv;
  live?: number | undefined;
}

/** After a look: nothing for items of another kind. */
export function SourcesExtItem({ item, env, live }: SourcesExtItemProps): ReactNode {
  const host = useSourcesHost(env.host);
  const { payload } = item;
  // The payload of an item has no known type until isPayload has checked it.
  if (!host || !isPayload(payload)) return null;
  // No Frame, so the card draws its foot itself. onDone drops the entry, which tells the thread to
  // ask for its items again, now without this one.
  return (
    <Row k={item.key} side="mine" {...(live !== undefined && { live })}>
      <LookElsewhereCard
        host={host}
        payload={payload}
        layout="after"
        team={teamOf(env, payload)}
        onDone={() => dropAfterLook(payload.targetId)}
      />
    </Row>
  );
}

function teamOf({ t, tm }: ThreadEnv, { firmName, workspaceId }: SourcesPayload): string {
  const team = tm.state.workspaces.find(({ id }) => id === workspaceId);
  // The firm of a connection comes first, then the name of the workspace, then general words if
  // the workspace isn't in the state.
  return firmName ?? team?.name ?? t('teammate.w3.sources.theirTeam');
}
