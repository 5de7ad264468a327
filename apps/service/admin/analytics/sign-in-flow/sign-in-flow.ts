// How attempts to sign up or in go: how many are finished, by what they have in common, and where the others stop.
import {
  AUTH_DIMENSIONS,
  type AuthDimension,
  type AuthGroup,
  type SignInFlowStats,
  type SignInMode,
} from '#shared/service/admin/analytics/sign-in-flow.ts';
import { AUTH_FLOW_MODES } from '#shared/telemetry/auth-flow.ts';
import { UNKNOWN } from '#shared/telemetry/labels.ts';
import type { SignInAttempt } from '../../history/product-events.ts';
import { median, tally } from '../measures/counted.ts';
import type { Question } from '../measures/question.ts';
import { attemptsIn } from '../measures/sign-ups.ts';

export function signInFlow(question: Question): SignInFlowStats {
  const attempts = attemptsIn(question);
  // The list of countries has all of them, whichever is chosen.
  const anywhere = attemptsIn(question.anywhere);
  const modes = AUTH_FLOW_MODES.map((mode): SignInMode => {
    const ofMode = (all: readonly SignInAttempt[]): SignInAttempt[] => all.filter((one) => one.mode === mode);
    const own = ofMode(attempts);
    const [finished, left] = [own.filter(isFinished), own.filter((one) => !isFinished(one))];
    const groups = AUTH_DIMENSIONS.map((dimension) => [
      dimension,
      groupsOf(dimension === 'country' ? ofMode(anywhere) : own, dimension),
    ]);
    return {
      mode,
      attempts: own.length,
      completed: finished.length,
      medianMs: median(finished.filter(hasTold).map(({ startedAt, at }) => at - startedAt)),
      groups: Object.fromEntries(groups),
      errors: countsOf(own.flatMap(({ errors }) => [...new Set(errors)])),
      leftAt: countsOf(left.map(lastStepOf)),
    };
  });
  return { window: question.window, modes };
}

const isFinished = ({ isCompleted }: SignInAttempt): boolean => isCompleted;

/** Of some accounts nothing is known but that they began. */
const hasTold = ({ steps }: SignInAttempt): boolean => steps.length > 0;

function groupsOf(attempts: readonly SignInAttempt[], dimension: AuthDimension): AuthGroup[] {
  return [...Map.groupBy(attempts, (attempt) => attempt[dimension] ?? UNKNOWN)]
    .map(([key, those]) => ({ key, attempts: those.length, completed: those.filter(isFinished).length }))
    .sort((a, b) => b.attempts - a.attempts);
}

/** Closing the screen is no step of its own. */
const lastStepOf = ({ steps }: SignInAttempt): string => steps.findLast((step) => step !== 'closed') ?? UNKNOWN;

const countsOf = (words: readonly string[]): Record<string, number> =>
  Object.fromEntries(tally(words, (word) => word));
