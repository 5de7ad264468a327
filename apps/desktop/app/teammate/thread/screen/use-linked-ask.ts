// Shows the ask that a link, a notice or another area names, also when it lies in another team.
import { useEffect, useRef, useState } from 'react';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { classifyNetworkError } from '../../../core/service/network-error.ts';
import { TEAMMATE_OPEN_EVENT, type TeammateOpenDetail } from '../../../core/window-events.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { TeammateModel } from '../../model/use-teammate.ts';
import { drafts } from '../composer/drafts.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import { askIsShown, awaitedAsk } from './open-ask.ts';
import type { ThreadPlace } from './thread-place.ts';
import { sayInScreen } from './use-thread-env.ts';

export interface ShownAsk {
  askId: string;
  /** Of a received ask: it is answered first. */
  targetId: string | null;
}

interface Parts {
  tm: TeammateModel;
  host: TeammateHost;
  threads: readonly TeammateThread[];
  place: ThreadPlace;
  narrow: boolean;
  /** Something else than an ask is to be shown. */
  onTab(tab: string): void;
}

/** `askId` is looked for as long as it isn't null. */
export function useLinkedAsk(parts: Parts): { isAwaited: boolean; shown: ShownAsk | null } {
  const { t } = useTranslation();
  const { tm, host } = parts;
  const [askId, setAskId] = useState(() => parts.place.askId() ?? awaitedAsk());
  /** How often nobody could be asked for it. */
  const [failures, setFailures] = useState(0);
  const [shown, setShown] = useState<ShownAsk | null>(null);
  const latest = useRef(parts);
  latest.current = parts;

  // biome-ignore lint/correctness/useExhaustiveDependencies: it reads the newest of everything.
  useEffect(() => {
    const hear = (event: Event): void => {
      const { ask, tab } = Object((event as CustomEvent<TeammateOpenDetail>).detail);
      if (typeof ask !== 'string') {
        if (typeof tab === 'string') latest.current.onTab(tab);
        return;
      }
      const at = placeOf(latest.current, ask);
      // It was pressed for, and is here.
      if (at) show(ask, at);
      else {
        setFailures(0);
        setAskId(ask);
      }
    };
    window.addEventListener(TEAMMATE_OPEN_EVENT, hear);
    return () => window.removeEventListener(TEAMMATE_OPEN_EVENT, hear);
  }, []);

  function show(id: string, { key, targetId }: AskPlace): void {
    askIsShown(id);
    setAskId(null);
    setShown({ askId: id, targetId });
    const { place, narrow } = latest.current;
    place.open(key, { asStep: narrow && place.get() !== key });
  }

  /** It comes late: whoever has begun to write isn't led away. */
  function offer(id: string, at: AskPlace): void {
    if (!drafts.get()[latest.current.place.get() ?? '']) {
      show(id, at);
      return;
    }
    askIsShown(id);
    setAskId(null);
    const action = { label: t('teammate.thread.askHere.show'), onClick: () => show(id, at) };
    sayInScreen(t('teammate.thread.askHere'), action);
  }

  const at = askId === null ? null : placeOf(parts, askId);
  const atKey = at?.key;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is shown once, when it is there.
  useEffect(() => {
    if (askId !== null && at) offer(askId, at);
  }, [askId, atKey]);

  const { workspaceId, loadedWorkspaceId } = tm.state;
  const isRead = workspaceId !== null && loadedWorkspaceId === workspaceId;
  const isMissing = askId !== null && isRead && !at;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is looked for once in each team.
  useEffect(() => {
    if (!isMissing) return;
    let isWanted = true;
    const look = async (): Promise<void> => {
      const found = await findAsk(host, askId);
      if (!isWanted) return;
      if (found === 'unknown') return setFailures((count) => count + 1);
      const isElsewhere =
        found?.workspaceId !== workspaceId && tm.state.workspaces.some(({ id }) => id === found?.workspaceId);
      if (found && isElsewhere) return void tm.actions.setWorkspace(found.workspaceId);
      if (found) return offer(askId, atPerson(found));
      askIsShown(askId);
      setAskId(null);
      sayInScreen(t('teammate.thread.askGone'));
      // The address names it no longer.
      const { place } = latest.current;
      if (place.askId()) place.open(place.get(), { asStep: false });
    };
    const timer = setTimeout(look, failures > 0 ? AGAIN_MS : 0);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [isMissing, askId, workspaceId, failures]);

  // Over a poor line, the screen doesn't wait for it.
  return { isAwaited: askId !== null && failures === 0, shown };
}

const AGAIN_MS = 3000;

interface AskPlace {
  key: string;
  targetId: string | null;
}

function placeOf({ threads, tm }: Pick<Parts, 'threads' | 'tm'>, askId: string): AskPlace | null {
  const { workspaceId } = tm.state;
  for (const { key, kind, sent, received } of threads) {
    // One's own computers hear of an ask in every team, and show it in its own.
    const ask = received.find(
      (one) => one.id === askId && (kind !== 'self' || one.workspaceId === workspaceId),
    );
    if (ask) return { key, targetId: ask.target.id };
    if (sent.some(({ id }) => id === askId)) return { key, targetId: null };
  }
  return null;
}

/** "unknown": the service can't be reached. */
async function findAsk(
  host: TeammateHost,
  askId: string,
): Promise<TeammateAsk | ReceivedAsk | 'unknown' | null> {
  for (const box of ['received', 'sent'] as const) {
    try {
      const found = await host.askById?.(askId, box);
      if (found) return found;
    } catch (error) {
      if (classifyNetworkError(error).transient) return 'unknown';
    }
  }
  return null;
}

/** An old ask isn't in the lists any more; its thread is. */
function atPerson(ask: TeammateAsk | ReceivedAsk): AskPlace {
  const other = 'requester' in ask ? ask.requester.userId : ask.targets[0]?.ownerId;
  return { key: ask.scope === 'self' || !other ? 'self' : `person:${other}`, targetId: null };
}
