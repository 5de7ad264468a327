// Which of the two messages with the most sign-ups brings people who get the right file, or why nobody can tell yet.
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import type { Measured } from '#shared/service/admin/analytics/window.ts';
import { clearlyLarger } from '../../sheet/chance.ts';
import { fmtInt } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';

type Arm = TeammateFunnel['byMessage'][number];

/**
 * a and b are the two messages in the order of their sign-ups, not winner and loser; `call` says
 * which of them won. With a single message a is set and b is null, and with none both are null.
 */
export interface Comparison {
  call: 'none' | 'early' | 'tie' | 'a' | 'b';
  text: string;
  a: Arm | null;
  b: Arm | null;
}

/** With fewer sign-ups each, chance decides. */
export const MIN_PER_ARM = 50;
const NO_MESSAGE = '(no message)';

/** `byMessage` has the most sign-ups first. */
export function compareMessages(byMessage: readonly Arm[]): Comparison {
  // The filter has to run before the first two are taken, or sign-ups without a message could fill
  // one of the places. Nothing is sorted here, so the result rests on the order of the list.
  const [a = null, b = null] = byMessage.filter(({ label }) => label !== NO_MESSAGE);
  if (!a || !b) return { call: 'none', text: 'Only one ad message so far — nothing to compare.', a, b };
  // The smaller side decides: 1,200 and 49 sign-ups are still too early. Past this line both
  // counts are at least 50, so shareOf never divides by zero.
  if (Math.min(a.signedUp, b.signedUp) < MIN_PER_ARM) {
    const counts = `${fmtInt(a.signedUp)} and ${fmtInt(b.signedUp)} sign-ups`;
    return { call: 'early', text: `Too early to call: ${counts} (at least ${MIN_PER_ARM} each).`, a, b };
  }
  // null means that the difference is not clear enough. Otherwise “one” stands for the first
  // argument, which is a, so the order of the arguments matters for the lines below.
  const larger = clearlyLarger(measuredOf(a), measuredOf(b));
  if (larger === null) {
    const [inA, inB] = [shareOf(a), shareOf(b)].map(pct);
    return { call: 'tie', text: `No clear winner yet: ${inA} vs ${inB} got the right file.`, a, b };
  }
  const [winner, loser] = larger === 'one' ? [a, b] : [b, a];
  const text = `"${winner.label}" wins: ${pct(winner.rightRate)} of its sign-ups got the right file, vs ${pct(loser.rightRate)} for "${loser.label}".`;
  return { call: larger === 'one' ? 'a' : 'b', text, a, b };
}

const shareOf = ({ steps, signedUp }: Arm): number => steps.answered_right / signedUp;

/**
 * Puts an arm into the form that clearlyLarger takes: the sign-ups are the whole, and those with
 * the right file are the part, although the field is called `returned`.
 */
const measuredOf = ({ steps, signedUp }: Arm): Measured => ({
  eligible: signedUp,
  returned: steps.answered_right,
});
