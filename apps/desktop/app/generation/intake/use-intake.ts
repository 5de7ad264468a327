// Follows what the service asks about one request, from the first question to the last.
import { useEffect, useRef, useState } from 'react';
import type { Intake } from '#shared/service/intake.ts';
import { createLogger } from '../../core/log/logger.ts';
import { noteIntakeLanguages } from '../../create/intake/language-hints.ts';
import { foldIntakeEvent, type IntakeSoFar, NOTHING_ASKED, readIntakeResponse } from './intake-events.ts';

/**
 * Runs one intake request for each try and mirrors its progress into React state. The hook's
 * effect starts follow, which folds each streamed event into soFar and shows it, then ends with
 * either a whole intake or hasFailed. Unmounting or a new try aborts the signal, after which
 * follow shows nothing more, so an old run can't overwrite a newer one.
 */
export interface FollowedIntake {
  soFar: IntakeSoFar;
  /** Whole once the service has ended; null before, and when it failed. */
  intake: Intake | null;
  hasFailed: boolean;
  again(): void;
}

const log = createLogger('intake');

export function useIntake(ask: (signal: AbortSignal) => Promise<Response>): FollowedIntake {
  const [state, setState] = useState<Omit<FollowedIntake, 'again'>>(WAITING);
  const [tries, setTries] = useState(0);
  // The ref keeps the function from the first render; one passed in later is ignored, so again()
  // repeats the original request.
  const request = useRef(ask);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try asks anew.
  useEffect(() => {
    const leaving = new AbortController();
    void follow(request.current, leaving.signal, setState);
    return () => leaving.abort();
  }, [tries]);
  return {
    ...state,
    again() {
      setState(WAITING);
      setTries((count) => count + 1);
    },
  };
}

const WAITING: Omit<FollowedIntake, 'again'> = { soFar: NOTHING_ASKED, intake: null, hasFailed: false };

async function follow(
  ask: (signal: AbortSignal) => Promise<Response>,
  signal: AbortSignal,
  show: (state: Omit<FollowedIntake, 'again'>) => void,
): Promise<void> {
  let soFar = NOTHING_ASKED;
  const fail = (reason: string): void => {
    // Aborting can itself make the request reject, and that must not show up as a failure over the
    // try that follows.
    if (signal.aborted) return;
    log.warn('[intake] failed', reason.slice(0, 120));
    show({ soFar: NOTHING_ASKED, intake: null, hasFailed: true });
  };
  try {
    const response = await ask(signal);
    if (!response.ok) return fail(`HTTP ${response.status}`);
    const end = await readIntakeResponse(response, (event) => {
      soFar = foldIntakeEvent(soFar, event);
      if (!signal.aborted) show({ soFar, intake: null, hasFailed: false });
    });
    // A stream that stops without a closing event counts as failed too, and the questions shown
    // until then are dropped.
    if (end?.type !== 'done') return fail(end ? 'error' : 'no end');
    if (signal.aborted) return;
    const whole = end as Partial<Intake>;
    // Lists missing from the closing event are filled from the folded events; an empty list that
    // it does carry is kept, since ?? replaces only null and undefined.
    const intake = {
      ...whole,
      questions: whole.questions ?? [...soFar.questions],
      features: whole.features ?? [...soFar.features],
    };
    noteIntakeLanguages(intake);
    show({
      soFar: { ...soFar, questions: intake.questions, features: intake.features },
      intake,
      hasFailed: false,
    });
  } catch (error) {
    fail(String(error));
  }
}
