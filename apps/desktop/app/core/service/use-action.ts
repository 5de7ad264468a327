// What a person does by pressing something: it runs once at a time, and its failure is said in words.
//
//   const send = useAction('share', (to: string) => apiFetch('POST', route, { to }), wordsForFailure);
//   <form onSubmit={async () => (await send.run(text)) && setText('')}>
//     <Button busy={send.isBusy}>…</Button>
//     {send.failure && <p role="alert">{send.failure}</p>}
//
// Fields are emptied only after "true": what was typed stays until it has arrived.
import { useCallback, useRef, useState } from 'react';
import { showToast } from '../kit/notices/notices.ts';
import { type FailureWords, isGivenUp, sayFailure } from './failure-words.ts';
import { useIsShown } from './use-is-shown.ts';

export interface Action<Given extends unknown[]> {
  /** True when it is done. Never rejects. While it runs, another press changes nothing and answers false. */
  run(...given: Given): Promise<boolean>;
  isBusy: boolean;
  /** Why the last try failed; null while there is nothing to say. */
  failure: string | null;
}

export interface ActionOptions {
  /** For a place that has no room for words: the failure is said in a notice, and `failure` stays null. */
  inNotice?: boolean;
}

/**
 * `what` names the action in the log. A failure after the screen has closed is said in a notice: the person has gone on in
 * the belief that it is done.
 */
export function useAction<Given extends unknown[]>(
  what: string,
  act: (...given: Given) => Promise<unknown>,
  failed: FailureWords,
  { inNotice = false }: ActionOptions = {},
): Action<Given> {
  const [state, setState] = useState<Omit<Action<Given>, 'run'>>({ isBusy: false, failure: null });
  const latest = useRef({ act, failed, inNotice });
  latest.current = { act, failed, inNotice };
  /** A second press comes before the screen has been drawn again. */
  const isRunning = useRef(false);
  const isShown = useIsShown();
  const run = useCallback(
    async (...given: Given): Promise<boolean> => {
      if (isRunning.current) return false;
      isRunning.current = true;
      setState({ isBusy: true, failure: null });
      const outcome = await tryOut(what, () => latest.current.act(...given), latest.current.failed);
      isRunning.current = false;
      const isSaidHere = isShown() && !latest.current.inNotice;
      setState({ isBusy: false, failure: isSaidHere ? outcome.failure : null });
      if (outcome.failure !== null && !isSaidHere) showToast(outcome.failure, { kind: 'error' });
      return outcome.isDone;
    },
    [what, isShown],
  );
  return { run, ...state };
}

/** The same outside of a screen: a command of a menu, a key. The failure is said in a notice. Answers whether it is done. */
export async function actOrTell(
  what: string,
  act: () => Promise<unknown>,
  failed: FailureWords,
): Promise<boolean> {
  const { isDone, failure } = await tryOut(what, act, failed);
  if (failure !== null) showToast(failure, { kind: 'error' });
  return isDone;
}

/** What the person has given up themselves isn't done, and needs no words. */
async function tryOut(
  what: string,
  act: () => Promise<unknown>,
  failed: FailureWords,
): Promise<{ isDone: boolean; failure: string | null }> {
  try {
    await act();
    return { isDone: true, failure: null };
  } catch (failure) {
    return { isDone: false, failure: isGivenUp(failure) ? null : sayFailure(failed, failure, what) };
  }
}
