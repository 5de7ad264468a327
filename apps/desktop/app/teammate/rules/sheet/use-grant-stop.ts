// Stops a rule, and takes that back for a few seconds.
import { useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { useIsShown } from '../../../core/service/use-is-shown.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { rulesClient, rulesStore } from '../client/rules-client.ts';
import type { StandingRule } from '../client/types.ts';
import { ruleTitle } from '../words/rule-words.ts';

/**
 * Drives stopping a standing rule and undoing that stop. Both presses go through run, which lets
 * one through at a time, calls the client, refreshes the rules store and only then decides whether
 * an undo is offered. The shown state mixes this local progress with the rule's own on and waits,
 * so the caller has to pass in the refreshed rule. An undo offer lapses after UNDO_MS.
 */
export interface GrantStop {
  /** "waiting": its computer hasn't answered yet, so its files go on. */
  state: 'on' | 'stopping' | 'waiting' | 'stopped';
  busy: boolean;
  /** The last press came to nothing. */
  failed: boolean;
  canUndo: boolean;
  stop(): Promise<void>;
  undo(): Promise<void>;
}

const UNDO_MS = 10_000;

const log = createLogger('teammate');

/** `source` tells the log from which place it was done. */
export function useGrantStop(rule: StandingRule, source: string): GrantStop {
  const { id, on, waits } = rule;
  const { t, locale } = useTranslation();
  const isShown = useIsShown();
  const [doing, setDoing] = useState<'stop' | 'undo' | null>(null);
  const [failed, setFailed] = useState(false);
  const [canUndo, setCanUndo] = useState(false);
  // A ref, since it changes at once: a second press before the next render would still see the old
  // doing.
  const isRunning = useRef(false);
  // Clearing the timer on unmount or when the offer ends keeps an old one from cutting a later
  // offer short.
  useEffect(() => {
    if (!canUndo) return;
    const timer = setTimeout(() => setCanUndo(false), UNDO_MS);
    return () => clearTimeout(timer);
  }, [canUndo]);

  async function run(what: 'stop' | 'undo', act: () => Promise<boolean>): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setDoing(what);
    setFailed(false);
    try {
      const isOffered = await act();
      await rulesStore().refresh();
      // Reached only when act and the refresh went through. After a failure the former offer
      // stands, so an undo that failed can be pressed again until its time is up.
      setCanUndo(isOffered);
    } catch (error) {
      log.warn(`[grant] ${what} failed`, { source, code: errCode(error) });
      setFailed(true);
      // Whoever has closed the list believes that no more files go.
      if (!isShown()) {
        const pressed = `${t(`teammate.remember.${what}`)} (${ruleTitle(t, locale, rule)})`;
        showToast(`${pressed}: ${t('teammate.w3.ruleux.error')}`, { kind: 'error' });
      }
    }
    isRunning.current = false;
    setDoing(null);
  }

  return {
    state: doing === 'stop' ? 'stopping' : waits === 'stop' ? 'waiting' : on ? 'on' : 'stopped',
    busy: doing !== null,
    failed,
    canUndo: canUndo && !on,
    // Only the answer 'here' brings an undo; any other stops without one.
    stop: () => run('stop', async () => (await rulesClient().stopRule(id)) === 'here'),
    undo: () =>
      run('undo', async () => {
        await rulesClient().update(id, { on: true });
        return false;
      }),
  };
}
