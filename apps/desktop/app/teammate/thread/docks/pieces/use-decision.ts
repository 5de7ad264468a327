// How every dock carries out what its person has decided: once, at once on the screen, and back again when it fails.
import { useRef, useState } from 'react';
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { statusOf } from '../../../../core/service/network-error.ts';
import { useIsShown } from '../../../../core/service/use-is-shown.ts';
import { createStore, useStore } from '../../../../core/store.ts';
import { isStale } from '../../../hosts/web-decisions.ts';
import { teammateMoments } from '../../extensions/registry.ts';
import { firstOf } from '../../people/names.ts';
import type { DecisionNote } from '../../thread-env.ts';
import type { DockProps } from './dock-props.ts';
import { sendFailureKey, sendFailureOf } from './send-failure.ts';

export interface Decision {
  decision: AskDecision;
  /** Tells the host. "stale": it was answered before. */
  tell(): Promise<unknown>;
  /** What went, once it went. */
  note?: DecisionNote;
  /** The target that is answered, where it isn't the dock's own. */
  target?: string;
  /** Its line in the log when it fails, and what that tells besides. */
  log: string;
  facts?: Record<string, unknown>;
  /** Of a decline, too, the failure is told in the words for a send. */
  inSendWords?: boolean;
  /** Nothing is said when it was answered before. */
  silentlyStale?: boolean;
  /** It takes long: the dock stays until it is done. */
  leavesLate?: boolean;
  /** In place of the usual words and log line. */
  onFailure?(failure: unknown): void;
  /** Before the dock folds; what goes wrong here is its own matter. */
  afterwards?(answer: 'done' | 'stale'): Promise<void> | void;
}

export interface DockDecision {
  isBusy: boolean;
  /** The dock plays its exit. */
  leaving: boolean;
  /** While one runs, another press changes nothing. */
  decide(decision: Decision): Promise<void>;
  /** Names the asker, once the dock isn't shown any more. */
  say(words: string): void;
}

/** The row that was last sent from a dock, by target, for as long as the page lives. */
export const LAST_SENT = new Map<string, string>();

/** The targets that are being decided: a dock that was left meanwhile, and is opened again, decides nothing twice. */
const underWay = createStore<ReadonlySet<string>>(new Set());

const log = createLogger('teammate');

export function useDecision({ r, env, onFold }: Pick<DockProps, 'r' | 'env' | 'onFold'>): DockDecision {
  const [state, setState] = useState({ isBusy: false, leaving: false });
  /** A second press comes before the dock has been drawn again. */
  const isRunning = useRef(false);
  const isShown = useIsShown();
  const isUnderWay = useStore(underWay, (targets) => targets.has(r.target.id));
  const { t } = env;

  /** The person may have gone to another thread in the belief that it is done. */
  function say(words: string): void {
    const { displayName: name } = r.requester;
    env.say(isShown() ? words : t('teammate.send.elsewhere', { name: firstOf(name), words }));
  }

  async function decide(given: Decision): Promise<void> {
    const { decision, target = r.target.id, leavesLate = false } = given;
    const targets = [r.target.id, target];
    if (isRunning.current || targets.some((id) => underWay.get().has(id))) return;
    isRunning.current = true;
    underWay.update((all) => new Set([...all, ...targets]));
    setState({ isBusy: true, leaving: !leavesLate });
    const isSend = decision === 'send';
    if (isSend) teammateMoments.liftOff(target);
    let leaving = true;
    try {
      const answer = (await given.tell().catch(staleOrThrow)) === 'stale' ? 'stale' : 'done';
      if (leavesLate) setState({ isBusy: true, leaving: true });
      if (answer === 'stale') {
        if (isSend) teammateMoments.releaseLiftOff(target);
        if (!given.silentlyStale) say(t('teammate.requests.alreadyAnswered'));
      }
      // What didn't go has no name.
      env.decided(target, decision, answer === 'stale' ? undefined : given.note);
      await given.afterwards?.(answer);
      onFold(r.target.id);
    } catch (failure) {
      leaving = false;
      if (isSend) teammateMoments.releaseLiftOff(target);
      if (given.onFailure) given.onFailure(failure);
      else tellFailure(given, failure);
    } finally {
      isRunning.current = false;
      underWay.update((all) => new Set([...all].filter((id) => !targets.includes(id))));
      setState({ isBusy: false, leaving });
    }
  }

  function tellFailure(
    { decision, inSendWords = decision === 'send', facts, ...given }: Decision,
    failure: unknown,
  ): void {
    if (!inSendWords || sendFailureOf(failure) === 'failed') {
      log.warn(given.log, { status: statusOf(failure), ...facts });
    }
    say(t(inSendWords ? sendFailureKey(failure) : 'teammate.requests.decideFailed'));
  }
  return { leaving: state.leaving, isBusy: state.isBusy || isUnderWay, decide, say };
}

/** Several files at once are answered by a refusal. */
function staleOrThrow(failure: unknown): 'stale' {
  if (isStale(failure)) return 'stale';
  throw failure;
}
