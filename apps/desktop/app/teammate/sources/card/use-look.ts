// Leads one look: asks where could be looked, follows what is found, and has the file sent that the person has picked.
import { useEffect, useReducer, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { LookEnd, LookView } from '#shared/teammate/records/elsewhere.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { teammateMoments } from '../../thread/extensions/registry.ts';
import type { SourcesHost } from '../hosts/sources-host.ts';
import type { SourcesPayload } from './after-look.ts';
import { type CardAction, type CardState, cardReducer, initialCard } from './reduce-card.ts';

const LOOKING_MS = 400;
/** What was found is forgotten after a while. */
const FOUND_MS = 5000;

export interface LookCard {
  state: CardState;
  /** The person has picked the file, not the look. */
  isOwnPick: boolean;
  /** The place that is looked in. */
  select(id: string): void;
  look(): void;
  /** Where a Drive can be chosen from. */
  chooseDrive?: () => void;
  /** Another place. */
  again(): void;
  pick(ref: string): void;
  /** With `confirmed`, also a private file. */
  send(confirmed?: boolean): Promise<void>;
  share(): void;
  /** Looks no further, and keeps what was found. */
  stop(): void;
  end(why: LookEnd): void;
}

export interface LookOptions {
  host: SourcesHost;
  payload: SourcesPayload;
  /** Where a look is over already: only what it has left is asked for. */
  isOver: boolean;
  onSent(name: string | null): void;
}

export function useLook({ host, payload, isOver, onSent }: LookOptions): LookCard {
  const [state, dispatch] = useReducer(cardReducer, initialCard);
  const { targetId } = payload;
  const { phase, offer, selected, view, picked, error } = state;
  const [own, setOwn] = useState<string | null>(null);
  /** Answers that come after it was left change nothing. */
  const shown = useRef(new AbortController());
  const isBusy = useRef(false);

  /** One thing at a time. */
  async function act(work: () => Promise<void>): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    const { signal } = shown.current;
    try {
      await work();
    } catch (error) {
      const code = codeOf(error);
      if (code !== 'NEEDS_CONFIRM') log.warn('a look has failed', { code });
      if (!signal.aborted) dispatch({ type: 'error', code });
    } finally {
      isBusy.current = false;
    }
  }

  async function suggest(signal: AbortSignal): Promise<void> {
    const { requesterName: _, firmName: __, ...context } = payload;
    const next = await host.suggest(context);
    if (!signal.aborted) dispatch({ type: 'offer', offer: next });
  }

  /** The person may have gone to another thread while it looked, or have begun it in another window. */
  async function begin(signal: AbortSignal): Promise<void> {
    const known = await host.view(targetId);
    if (signal.aborted) return;
    if (isOver || (known && known.state !== 'ended')) dispatch(viewOf(known));
    else await suggest(signal);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: a look begins once for its ask.
  useEffect(() => {
    const left = new AbortController();
    shown.current = left;
    isBusy.current = false;
    dispatch({ type: 'counting' });
    void act(() => begin(left.signal));
    return () => left.abort();
  }, [host, targetId]);

  const isFound = phase === 'found' || phase === 'nothing';
  // Another view would take away what was just said of a failure; while it looks, nothing is said of one.
  const wait = phase === 'looking' ? LOOKING_MS : isFound && !error ? FOUND_MS : null;
  useEffect(() => {
    if (wait === null) return;
    let timer: ReturnType<typeof setTimeout>;
    let isLeft = false;
    const follow = async (): Promise<void> => {
      // A line that is cut for a moment ends no look.
      const next = await host.view(targetId).catch(() => undefined);
      if (isLeft) return;
      if (next !== undefined) dispatch(viewOf(next));
      timer = setTimeout(follow, wait);
    };
    timer = setTimeout(follow, wait);
    return () => {
      isLeft = true;
      clearTimeout(timer);
    };
  }, [host, targetId, wait]);

  /** Nothing happens when the person has cancelled. */
  const granted = (next: LookView | null): void => {
    if (next && !shown.current.signal.aborted) dispatch(viewOf(next));
  };

  return {
    state,
    isOwnPick: own !== null && own === picked,
    select: (id) => dispatch({ type: 'select', id }),
    look: () =>
      void act(async () => {
        const place = offer?.suggestions.find(({ id }) => id === selected);
        if (!place) return;
        const isPick = place.kind === 'pick' && host.pickAndGrant;
        try {
          granted(isPick ? await host.pickAndGrant!(targetId) : await host.grant(targetId, place.id));
        } catch (error) {
          if (codeOf(error) !== 'NOT_OFFERED') throw error;
          await begin(shown.current.signal);
        }
      }),
    ...(host.chooseDrive && {
      chooseDrive: () => void act(async () => granted(await host.chooseDrive!(targetId))),
    }),
    again: () =>
      void act(async () => {
        setOwn(null);
        await host.end(targetId, 'closed');
        await suggest(shown.current.signal);
      }),
    pick(ref) {
      setOwn(ref);
      dispatch({ type: 'pick', ref });
      // What was said was about the other file.
      if (error) dispatch({ type: 'view', view });
    },
    send: (confirmed) =>
      act(async () => {
        if (!picked) return;
        dispatch({ type: 'sending' });
        teammateMoments.liftOff(targetId);
        try {
          await host.send(targetId, picked, confirmed);
        } catch (error) {
          teammateMoments.releaseLiftOff(targetId);
          throw error;
        }
        dispatch({ type: 'sent' });
        onSent(view?.hits.find(({ ref }) => ref === picked)?.name ?? null);
      }),
    share: () =>
      void act(async () => {
        await host.share(targetId);
        dispatch({ type: 'shared' });
      }),
    stop: () => void act(async () => granted(await host.end(targetId, 'stop'))),
    end(why) {
      host.end(targetId, why).catch((error) => log.warn('a look was not ended', { code: errCode(error) }));
      dispatch({ type: 'dismiss' });
    },
  };
}

/** Of a look that nobody knows any more, nothing is left. */
function viewOf(view: LookView | null): CardAction {
  return { type: 'view', view: view ?? { state: 'ended', hits: [], ended: 'timeout' } };
}

function codeOf(error: unknown): string {
  const { code } = Object(error) as { code?: unknown };
  return typeof code === 'string' ? code : errCode(error);
}

const log = createLogger('TeammateW3Sources');
