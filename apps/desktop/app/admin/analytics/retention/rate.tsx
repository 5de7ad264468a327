// A share with the sample behind it. It never stands alone.
import type { ReactNode } from 'react';
import { fmtInt } from '../sheet/numbers.ts';
import { type StepRow, StepRows } from '../sheet/step-rows.tsx';
import { readRate } from './confidence.ts';
import './retention.css';

export interface RateProps {
  /** In per cent; null for what can't be measured. */
  rate: number | null;
  n: number;
  retained?: number;
  size?: 'small' | 'large';
  /** A colour. Without it, the figure has that of its kind. */
  tone?: string;
}

export function Rate({ rate, n, retained, size = 'small', tone }: RateProps): ReactNode {
  const { kind, value } = readRate(rate, n, retained);
  if (kind === 'none') return <span className="rt-faint">no cohort yet</span>;
  if (kind === 'unmeasurable') return <span className="rt-faint">not measurable</span>;
  const tag = { raw: 'too few to rate', indicative: `n=${fmtInt(n)}, indicative`, solid: `n=${fmtInt(n)}` }[
    kind
  ];
  return (
    <span className="rt-rate" data-kind={kind} data-size={size}>
      <b style={{ color: tone }}>{value}</b> <small>{tag}</small>
    </span>
  );
}

export interface RateRow {
  key: string;
  label: string;
  rate: number | null;
  retained?: number;
  n: number;
  note?: string;
  /** The one that the others are compared with. */
  isFirst?: boolean;
}

/** Rates one below the other, on a scale from nobody to everybody. */
export function RateRows({ rows }: { rows: readonly RateRow[] }): ReactNode {
  return (
    <StepRows
      rows={rows.map(
        ({ key, label, rate, retained, n, note, isFirst = false }): StepRow => ({
          key,
          label: isFirst ? <b>{label}</b> : label,
          value: <Rate rate={rate} n={n} retained={retained} />,
          filled: rate ?? 0,
          opacity: isFirst ? 1 : 0.7,
          lines: [note],
        }),
      )}
    />
  );
}
