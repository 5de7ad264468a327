// Which of the two messages with the most sign-ups brings people who get the right file, or why nobody can tell yet.
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import { fmtInt } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';

type Arm = TeammateFunnel['byMessage'][number];

export interface Comparison {
  call: 'none' | 'early' | 'tie' | 'a' | 'b';
  text: string;
  a: Arm | null;
  b: Arm | null;
}

/** With fewer sign-ups each, chance decides. */
export const MIN_PER_ARM = 50;
const NO_MESSAGE = '(no message)';
/** One in twenty such differences is chance. */
const SURE = 1.96;

/** `byMessage` has the most sign-ups first. */
export function compareMessages(byMessage: readonly Arm[]): Comparison {
  const [a = null, b = null] = byMessage.filter(({ label }) => label !== NO_MESSAGE);
  if (!a || !b) return { call: 'none', text: 'Only one ad message so far — nothing to compare.', a, b };
  if (Math.min(a.signedUp, b.signedUp) < MIN_PER_ARM) {
    const counts = `${fmtInt(a.signedUp)} and ${fmtInt(b.signedUp)} sign-ups`;
    return { call: 'early', text: `Too early to call: ${counts} (at least ${MIN_PER_ARM} each).`, a, b };
  }
  const z = distanceOf(a, b);
  if (Math.abs(z) < SURE) {
    const [inA, inB] = [shareOf(a), shareOf(b)].map(pct);
    return { call: 'tie', text: `No clear winner yet: ${inA} vs ${inB} got the right file.`, a, b };
  }
  const [winner, loser] = z > 0 ? [a, b] : [b, a];
  const text = `"${winner.label}" wins: ${pct(winner.rightRate)} of its sign-ups got the right file, vs ${pct(loser.rightRate)} for "${loser.label}".`;
  return { call: z > 0 ? 'a' : 'b', text, a, b };
}

const shareOf = ({ steps, signedUp }: Arm): number => steps.answered_right / signedUp;

/** In standard errors: the z-test of two proportions. */
function distanceOf(a: Arm, b: Arm): number {
  const pooled = (a.steps.answered_right + b.steps.answered_right) / (a.signedUp + b.signedUp);
  const error = Math.sqrt(pooled * (1 - pooled) * (1 / a.signedUp + 1 / b.signedUp));
  return error === 0 ? 0 : (shareOf(a) - shareOf(b)) / error;
}
