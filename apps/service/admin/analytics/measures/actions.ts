// How often people do something, and how well the service does its part. What they give up themselves is no failure of its.
import type { ActionRow } from '#shared/service/admin/analytics/visitors.ts';
import { inRange } from './counted.ts';
import { endOf, isEdit, madeIn } from './generations.ts';
import type { Question } from './question.ts';
import { attemptsIn } from './sign-ups.ts';

interface Outcomes {
  done: number;
  userFailed: number;
  systemFailed: number;
}

/** Words of the sign-in funnel for what isn't the person's fault. */
const OWN_ERRORS = new Set(['network', 'server', 'other']);

/** What is done most comes first. Without what is still going on. */
export function actionRows(question: Question): ActionRow[] {
  const { history, until } = question;
  const made = madeIn(question);
  const runs = (are: (kind: string) => boolean): Outcomes => {
    const ends = { COMPLETED: 0, CANCELLED: 0, FAILED: 0, RUNNING: 0 };
    for (const run of made) if (are(run.kind)) ends[endOf(run, until)]++;
    return { done: ends.COMPLETED, userFailed: ends.CANCELLED, systemFailed: ends.FAILED };
  };
  const attempts = attemptsIn(question);
  const signIns = (mode: string): Outcomes => {
    const those = attempts.filter((one) => one.mode === mode);
    const failed = those.filter(({ isCompleted }) => !isCompleted);
    const own = failed.filter(({ errors }) => OWN_ERRORS.has(errors.at(-1) ?? '')).length;
    return { done: those.length - failed.length, userFailed: failed.length - own, systemFailed: own };
  };
  const turns = inRange(question, history.turns);
  const answered = turns.filter(({ made }) => made !== null).length;
  const publishings = inRange(question, history.publishings);
  const published = publishings.filter(({ reached }) => reached === 'published').length;
  const outcomes: Record<string, Outcomes> = {
    ai_prompt_run: runs((kind) => !isEdit(kind)),
    ai_edit: runs(isEdit),
    chat_message: { done: answered, userFailed: 0, systemFailed: turns.length - answered },
    account_creation: signIns('signup'),
    sign_in: signIns('signin'),
    page_published: { done: published, userFailed: publishings.length - published, systemFailed: 0 },
  };
  return Object.entries(outcomes)
    .map(([name, { done, userFailed, systemFailed }]) => ({
      name,
      total: done + userFailed + systemFailed,
      systemSuccessPct: percentOf(done, done + systemFailed),
      userFailed,
      systemFailed,
    }))
    .filter(({ total }) => total > 0)
    .sort((a, b) => b.total - a.total);
}

/** With one decimal, a half goes up; null without a whole. */
export function percentOf(part: number, whole: number): number | null {
  return whole > 0 ? Math.round((part * 1000) / whole) / 10 : null;
}
