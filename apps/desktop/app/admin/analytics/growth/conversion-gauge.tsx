// How many free accounts have become paid ones, on its way to the target.
import type { ReactNode } from 'react';
import type { GrowthOverview } from '#shared/service/admin/analytics/growth.ts';
import { MeterBar } from '../../charts/meter-bar.tsx';
import { CHART_C } from '../../charts/palette.ts';
import { fixed } from '../sheet/numbers.ts';

type Conversion = Pick<GrowthOverview['conversion'], 'pct' | 'target' | 'hit'>;

export function ConversionGauge({ pct, target, hit }: Conversion): ReactNode {
  const isKnown = pct !== null && pct !== undefined;
  const place = hit ? 'at or above' : 'below';
  return (
    <MeterBar
      label="free → paid conversion"
      value={pct ?? 0}
      max={gaugeTop(pct, target)}
      target={target}
      targetLabel="target"
      valueNote={isKnown ? `${place} the ${target}% target` : 'not yet derivable'}
      height={12}
      color={isKnown ? (hit ? 'var(--ds-good)' : 'var(--ds-warn)') : CHART_C.muted}
      format={(value) => (isKnown ? `${fixed(value, 2)}%` : '—')}
    />
  );
}

/** The target is never at the very end. */
export function gaugeTop(pct: number | null | undefined, target: number): number {
  return Math.max(2 * target, pct ?? 0, 1);
}
