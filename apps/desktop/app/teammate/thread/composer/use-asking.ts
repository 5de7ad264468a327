// Sends what was typed to whoever the thread stands for. Words that didn't go out return to the field of their own thread.
import { useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { statusOf } from '../../../core/service/network-error.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { type SelfRefusal, selfRefusal } from '../../summon/session/self-refusal.ts';
import { readsAsRule, w3InterceptAsk } from '../extensions/registry.ts';
import type { ThreadEnv } from '../thread-env.ts';
import { drafts, returnDraft, returnWaiting, sameWriter, setDraft } from './drafts.ts';

export interface Asking {
  /** With a text, that list is sent in place of what was typed. Settles when it is sent or refused. */
  submit(list?: string): Promise<void>;
  isBusy: boolean;
  failure: string | null;
  /** Why one's own computers can't be asked. */
  refusal: Exclude<SelfRefusal['kind'], 'other'> | null;
  /** The words read like a rule for every time, and were held back once. */
  standing: string | null;
}

type AskGiven = Parameters<ThreadEnv['tm']['actions']['ask']>;

const log = createLogger('teammate');

export function useAsking(env: ThreadEnv, onAsked: (words: string) => void): Asking {
  const { th, tm, t, say } = env;
  const [underWay, setUnderWay] = useState(0);
  const [said, setSaid] = useState<Pick<Asking, 'failure' | 'refusal' | 'standing'>>(NOTHING);
  const isShown = useIsShown();

  async function submit(list?: string): Promise<void> {
    const typed = list ?? drafts.get()[th.key] ?? '';
    const words = typed.trim();
    if (!words) return;
    const isSelf = th.kind === 'self';
    setDraft(th.key, '');
    if (w3InterceptAsk({ threadKey: th.key, kind: th.kind, text: words })) {
      returnWaiting(th.key);
      return setSaid(NOTHING);
    }
    if (!isSelf && words !== said.standing && readsAsRule(words)) {
      setDraft(th.key, typed);
      return setSaid({ ...NOTHING, standing: words });
    }
    setSaid(({ refusal }) => ({ ...NOTHING, refusal }));
    const asked = askedIn(env, words);
    if (!asked) return setDraft(th.key, typed);
    returnWaiting(th.key);
    setUnderWay((count) => count + 1);
    const isStillThem = sameWriter();
    try {
      const asking = tm.actions.ask(...asked);
      onAsked(words);
      await asking;
      setSaid(NOTHING);
    } catch (error) {
      const [{ scope }] = asked;
      log.warn('[teammate-ask] failed', { status: statusOf(error), scope });
      // The refusal may come when somebody else has signed in here.
      if (isStillThem()) returnDraft(th.key, typed);
      const { kind } = isSelf ? selfRefusal(error) : { kind: 'other' as const };
      if (kind !== 'other') setSaid({ ...NOTHING, refusal: kind });
      else setSaid({ ...NOTHING, failure: t(failureKey(error, isSelf)) });
      if (!isShown()) say(t(failureKey(error, isSelf)));
    } finally {
      setUnderWay((count) => count - 1);
    }
  }
  return { submit, isBusy: underWay > 0, ...said };
}

const NOTHING = { failure: null, refusal: null, standing: null } as const;

function failureKey(error: unknown, isSelf: boolean): string {
  if (isSelf) return 'teammate.ask.error';
  if (statusOf(error) === 429) return 'teammate.ask.errorRate';
  const { data } = Object(error) as { data?: { error?: unknown } };
  return data?.error === 'NoTeammates' ? 'teammate.thread.rcpt.team.noapp' : 'teammate.ask.error';
}

/** Null where nobody can be asked. */
function askedIn({ th }: ThreadEnv, text: string): AskGiven | null {
  const { kind, userId, person, connection } = th;
  if (kind === 'self' || kind === 'team') return [{ scope: kind, text }];
  if (!userId) return null;
  const view = {
    ...(person && { person }),
    ...(kind === 'client' && connection && { connectionId: connection.id }),
  };
  return [{ scope: 'person', toUserId: userId, text }, view];
}
