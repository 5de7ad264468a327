// What a screen asks for to show it: the newest question counts, and a failure is no empty list.
//
//   const views = useAnswer('activity', pageId, (signal) => apiFetch('GET', route, undefined, { signal }), wordsForFailure);
//   {views.failure ? <Unread {...views} /> : <List items={views.answer} isBusy={views.isBusy} />}
import { useCallback, useEffect, useRef, useState } from 'react';
import { type FailureWords, isGivenUp, sayFailure } from './failure-words.ts';

export interface Answer<Value> {
  /** The last one to this question. It stays while it is asked anew, and when that fails. */
  answer: Value | undefined;
  /** Why the newest try has no answer; null while there is nothing to say. */
  failure: string | null;
  /** The failure itself, for a screen that shows something else for each kind. */
  reason?: unknown;
  isBusy: boolean;
  /** Asks anew. Settles when the answer is there, or it is known why not. */
  again(): Promise<void>;
}

export interface AnswerOptions<Value> {
  /** The answer to the last question stands until the new one is answered, such as a table that is sorted anew. */
  keepsLast?: boolean;
  /**
   * While the answer tells of work under way it is asked for again, so long after it came, and less often while that fails. A
   * page that nobody sees waits until somebody looks. Null or undefined doesn't ask.
   */
  againMs?(answer: Value): number | null | undefined;
}

/**
 * Asks when the screen opens and whenever `about` is another one: the answer to the last question is forgotten then. Null or
 * undefined asks nothing. `ask` may use whatever the screen knows at that time. `what` names the question in the log.
 */
export function useAnswer<Value>(
  what: string,
  about: string | null | undefined,
  ask: (signal: AbortSignal) => Promise<Value>,
  failed: FailureWords,
  { keepsLast = false, againMs }: AnswerOptions<Value> = {},
): Answer<Value> {
  const [state, setState] = useState<State<Value>>({
    about: null,
    answer: undefined,
    failure: null,
    isBusy: false,
  });
  const question = about ?? null;
  const latest = useRef({ question, ask, failed, keepsLast, againMs });
  latest.current = { question, ask, failed, keepsLast, againMs };
  const asking = useRef<AbortController>(null);
  /** How long the last answer wanted to wait, longer after each failure. Null until there is one that wants to be asked again. */
  const pause = useRef<number>(null);

  const again = useCallback(async (): Promise<void> => {
    asking.current?.abort();
    // Work that was begun under the question before may end only now: it, too, asks what the screen asks.
    const { question } = latest.current;
    if (question === null) return;
    const { signal } = (asking.current = new AbortController());
    const change = (news: Partial<State<Value>>): void => {
      if (signal.aborted) return;
      setState((now) => ({
        ...(now.about === question || latest.current.keepsLast ? now : NOTHING),
        ...news,
        about: question,
      }));
    };
    const askLater = (): void => {
      if (pause.current === null) return;
      const next = (): void => {
        if (document.hidden) document.addEventListener('visibilitychange', next, { once: true, signal });
        else void again();
      };
      const timer = setTimeout(next, pause.current);
      signal.addEventListener('abort', () => clearTimeout(timer));
    };
    change({ isBusy: true });
    try {
      const answer = await latest.current.ask(signal);
      if (signal.aborted) return;
      change({ answer, failure: null, reason: undefined, isBusy: false });
      pause.current = latest.current.againMs?.(answer) ?? null;
      askLater();
    } catch (failure) {
      if (signal.aborted) return;
      if (pause.current !== null)
        pause.current = Math.max(pause.current, Math.min(pause.current * 2, LONGEST_PAUSE_MS));
      askLater();
      const said = isGivenUp(failure) ? null : sayFailure(latest.current.failed, failure, what, 'fetch failed');
      change({ failure: said, reason: failure, isBusy: false });
    }
  }, [what]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each question is asked.
  useEffect(() => {
    pause.current = null;
    void again();
    return () => asking.current?.abort();
  }, [question, again]);
  // Until the new question is asked, the old answer must not stand for it.
  const isThis = state.about === question;
  const { answer, failure, reason } = isThis || keepsLast ? state : NOTHING;
  return { answer, failure, reason, isBusy: isThis ? state.isBusy : question !== null, again };
}

const LONGEST_PAUSE_MS = 60_000;
const NOTHING = { answer: undefined, failure: null, reason: undefined, isBusy: true };

interface State<Value> extends Omit<Answer<Value>, 'again'> {
  about: string | null;
}
