// From asking a colleague's computer until the file is there.
import type { PilotFlow } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { fmtInt } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';

/**
 * One step of the flow, ready to be drawn: the bar, its caption and the line about what was lost.
 */
export interface FlowRow {
  key: keyof PilotFlow;
  label: string;
  n: number;
  /** In per cent of the track. */
  width: number;
  share: string;
  drop: string | null;
}

/**
 * The order is the order of the flow: each step is compared with the entry above it, so moving one
 * changes its neighbours' shares and losses.
 */
const LABELS: readonly [keyof PilotFlow, string][] = [
  ['asked', "Asked a teammate's computer"],
  ['looked', 'A computer of theirs looked'],
  ['offered', 'It offered something'],
  ['delivered', 'A file was delivered'],
];

export function flowRows(flow: PilotFlow): FlowRow[] {
  return LABELS.map(([key, label], index) => {
    const n = flow[key];
    // The first step is compared with itself, so it never shows a loss.
    const before = index === 0 ? n : flow[LABELS[index - 1]![0]];
    const lost = before - n;
    // The width is measured against all asks, but the share and the loss against the step before.
    // With 200 asks and 1 looked at, the width would be 0.5 and is raised to 1.5, so that a step
    // with anything in it stays visible; 0 stays 0.
    return {
      key,
      label,
      n,
      width: flow.asked === 0 ? 0 : Math.max(n > 0 ? 1.5 : 0, (n / flow.asked) * 100),
      share:
        index === 0 ? 'every cross-device ask' : before > 0 ? `${pct(n / before)} of the step before` : '—',
      drop: lost > 0 ? `Lost ${fmtInt(lost)} here (${pct(lost / before)})` : null,
    };
  });
}
