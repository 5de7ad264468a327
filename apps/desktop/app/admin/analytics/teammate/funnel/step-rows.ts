// What the steps of the funnel say: who got there, who was lost, and who still has time.
import type { TeammateFunnel } from '#shared/service/admin/analytics/teammate-funnel.ts';
import { fmtInt, roundHalfUp } from '../../sheet/numbers.ts';
import { pct, rate } from '../../sheet/rates.ts';

export interface FunnelRow {
  key: string;
  label: string;
  people: number;
  /** In per cent of the track. */
  width: number;
  share: string;
  drop: string | null;
  pending: string | null;
  isBiggest: boolean;
  /** So many got there without the steps before. */
  outside: number;
}

export function stepRows({ funnel, biggestDrop }: TeammateFunnel): FunnelRow[] {
  const first = funnel.steps[0]?.people ?? 0;
  return funnel.steps.map(({ key, label, people, rateOfPrev, dropped, base, pending }, index) => ({
    key,
    label,
    people,
    width: first === 0 ? 0 : Math.max(people > 0 ? 2 : 0, roundHalfUp((people / first) * 100)),
    share: index === 0 ? `${fmtInt(people)} signed up` : `${pct(rateOfPrev)} of the step before`,
    drop: index > 0 && dropped > 0 ? `Lost ${fmtInt(dropped)} here (${pct(rate(dropped, base).value)})` : null,
    pending:
      key === 'week2' && pending > 0
        ? `${fmtInt(pending)} ${pending === 1 ? 'is' : 'are'} still in their first two weeks`
        : null,
    isBiggest: key === biggestDrop,
    outside: Math.max(0, (new Map(Object.entries(funnel.reachedAtAll)).get(key) ?? 0) - people),
  }));
}
