// The steps of publishing, and how many stop at each.
import type { ReactNode } from 'react';
import type { FunnelStep } from '#shared/service/admin/analytics/published-sites.ts';
import { Card, type CardProps } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { StepRows } from '../sheet/step-rows.tsx';
import { filledOf } from '../sheet/track.tsx';
import './published-sites.css';

/**
 * One table for both funnels on the sheet, looked up by the key of the step.
 */
const LABEL = {
  opened: 'Opened the dialog',
  named: 'Chose an address',
  checked: 'Looked at it once more',
  published: 'Published it',
};

/**
 * Whatever isn't `steps` is passed on to the Card as it is.
 */
export interface FunnelProps extends Pick<CardProps, 'index' | 'subtitle'> {
  title: string;
  steps: readonly FunnelStep[];
}

/**
 * The bar and the caption have different bases. With 200, 100 and 50 reached, the third bar is
 * filled for 50 of 200, but its caption is the rate of 50 out of 100, the step before.
 */
export function Funnel({ steps, ...card }: FunnelProps): ReactNode {
  // The first step is the full scale. An empty list gives 0, which leads to the note below and not
  // to a division.
  const top = steps[0]?.reached ?? 0;
  const rows = steps.map(({ key, reached, leftHere }, index) => {
    // Undefined for the first step, which therefore has no caption.
    const before = steps[index - 1];
    return {
      key,
      label: labelFor(LABEL, key),
      value: fmtInt(reached),
      caption: before && rate(reached, before.reached).pct,
      // Also of a step that nobody has reached.
      filled: top > 0 ? Math.max(2, filledOf(reached, top)) : 0,
      lines: [leftHere > 0 && `${fmtInt(leftHere)} left here`],
    };
  });
  return (
    <Card {...card}>
      <div className="ps-funnel">
        <StepRows rows={rows} />
        {top === 0 && <p className="sh-empty">No attempts in this window yet.</p>}
      </div>
    </Card>
  );
}
