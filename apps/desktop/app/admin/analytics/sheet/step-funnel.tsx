// How many get from one step to the next, and where the others are lost.
import type { ReactNode } from 'react';
import { labelFor } from './labels.ts';
import { fmtInt } from './numbers.ts';
import { rate } from './rates.ts';
import './sheet.css';
import { type StepRow, StepRows, Tag } from './step-rows.tsx';
import { filledOf } from './track.tsx';

export interface FunnelStep {
  key: string;
  label: string;
  value: number;
  /** A short tag after the label. */
  note?: string;
  /** The heading of a new group, which is compared with the first step. */
  divider?: string;
}

export interface StepFunnelProps {
  steps: readonly FunnelStep[];
  /** In the plural. */
  unit?: string;
  /** In place of a funnel that nobody has entered. */
  empty?: string;
}

const UNIT_ONE = {
  people: 'person',
  runs: 'run',
  pages: 'page',
  makers: 'maker',
  explainers: 'explainer',
  computers: 'computer',
  accounts: 'account',
  visitors: 'visitor',
  plays: 'play',
};

export function StepFunnel({ steps, unit = 'people', empty }: StepFunnelProps): ReactNode {
  const top = steps[0]?.value ?? 0;
  if (top === 0 && empty) return <p className="sh-empty">{empty}</p>;
  const rows = steps.map(({ key, label, value, note, divider }, index): StepRow => {
    const before = steps[index - 1];
    const lost = before && !divider ? before.value - value : 0;
    return {
      key,
      label: note ? (
        <>
          {label} <Tag>{note}</Tag>
        </>
      ) : (
        label
      ),
      value: fmtInt(value),
      caption: captionOf(value, before?.value, divider ? top : null, unit),
      filled: filledOf(value, top, 1),
      // Later steps are paler.
      opacity: Math.max(0.1, 1 - 0.1 * index),
      lines: [lost > 0 && `${fmtInt(lost)} dropped out here`],
      heading: divider,
    };
  });
  return <StepRows rows={rows} />;
}

function captionOf(value: number, before: number | undefined, first: number | null, unit: string): string {
  if (before === undefined) return value === 1 ? labelFor(UNIT_ONE, unit) : unit;
  const { pct } = rate(value, first ?? before);
  return pct === null ? '' : `${pct} of the ${first === null ? 'step before' : 'first step'}`;
}
