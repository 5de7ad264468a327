// Three ratios of the sign-up funnel, each with what it is made of, or why there is none.
import type { ReactNode } from 'react';
import type { GrowthOverview } from '#shared/service/admin/analytics/growth.ts';
import { Stat } from '../sheet/figures.tsx';
import { fixed, fmtInt, roundHalfUp } from '../sheet/numbers.ts';

/** An older server leaves out parts of it. */
export type Funnel = Partial<GrowthOverview['funnel']>;

/**
 * Ready to be shown: `value` is the figure or a dash, and `sub` tells what it is made of or why it
 * is missing. The lede of the overview also tests for that dash.
 */
export interface Ratio {
  value: string;
  sub: string;
}

/**
 * Shared by virality and adoption, so that both give the same reason.
 */
const NO_SIGN_UPS: Ratio = { value: '—', sub: 'no signups in window' };

/**
 * Invites per signup in the window: 1 invite and 8 signups give 0.125, shown as 0.13. Missing
 * stages count as 0, so no invites is a ratio of 0, but no signups is no ratio.
 */
export function viralityOf({ stages }: Funnel): Ratio {
  const { account_creation: signUps = 0, share_invited: invites = 0 } = stages ?? {};
  // Written as "not above 0" so that NaN is caught too, along with the division by zero.
  if (!(signUps > 0)) return NO_SIGN_UPS;
  return {
    value: fixed(roundHalfUp(invites / signUps, 3), 2),
    sub: `${fmtInt(invites)} invites ÷ ${fmtInt(signUps)} signups`,
  };
}

/**
 * The order of the checks decides the reason given: first no cohort at all, then a cohort without
 * signups. The percentage is the one in the answer, not worked out again from `ranAi` and
 * `signups`.
 */
export function adoptionOf({ cohort }: Funnel): Ratio {
  if (!cohort) return { value: '—', sub: 'awaiting cohort data (older server)' };
  if (!cohort.signups) return NO_SIGN_UPS;
  const { signups, ranAi, pct } = cohort;
  // With `??` a share of 0 stays and reads "0%"; only a missing one becomes a dash.
  const share = pct?.ranAi ?? null;
  return {
    value: share === null ? '—' : `${share}%`,
    sub: `${fmtInt(ranAi)} of ${fmtInt(signups)} new signups ran AI`,
  };
}

/**
 * Zero people is a real answer and is shown as 0; only a missing stage reads as loading. Without
 * `windowDays` the note just leaves out the span.
 */
export function activeAiUsersOf({ stages, windowDays }: Funnel): Ratio {
  const people = stages?.ai_prompt_run;
  if (people === undefined) return { value: '—', sub: 'loading…' };
  const span = windowDays === undefined ? '' : ` in last ${windowDays}d`;
  return { value: `${people}`, sub: `distinct users ran AI${span} (any signup cohort)` };
}

export const ViralityRatio = ({ funnel }: { funnel: Funnel }): ReactNode => (
  <RatioStat
    {...viralityOf(funnel)}
    label="Virality"
    hint="Share-invites sent per signup in the window — a coarse virality proxy from existing funnel data."
  />
);

export const AiAdoptionRatio = ({ funnel }: { funnel: Funnel }): ReactNode => (
  <RatioStat
    {...adoptionOf(funnel)}
    label="AI adoption"
    hint="Cohort-true adoption: of users who SIGNED UP in this window, the share who ran at least one AI generation. Always ≤ 100% by construction."
  />
);

export const ActiveAiUsersStat = ({ funnel }: { funnel: Funnel }): ReactNode => (
  <RatioStat
    {...activeAiUsersOf(funnel)}
    label="People running AI"
    hint="Window activity: distinct users who ran at least one AI generation in the window, including users who signed up before it — breadth of the core loop, not a conversion rate."
  />
);

/**
 * The hint is taken out of the props and becomes the tooltip of the wrapper; the value, its note
 * and the label go on to Stat.
 */
function RatioStat({ hint, ...ratio }: Ratio & { label: string; hint: string }): ReactNode {
  return (
    <div title={hint}>
      <Stat {...ratio} />
    </div>
  );
}
