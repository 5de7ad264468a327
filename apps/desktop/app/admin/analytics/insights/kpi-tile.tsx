// A headline figure with the weeks behind it.
import type { ReactNode } from 'react';
import { Sparkline } from '../../charts/sparkline.tsx';
import { StatTile } from '../../kit/pieces.tsx';
import { fixed } from '../sheet/numbers.ts';
import './insights.css';

/**
 * Trend and labels belong together by position, so a week without a figure keeps its place as null
 * instead of being left out.
 */
export interface KpiTileProps {
  title: string;
  value: string;
  sub?: string;
  /** Percentages, null where a week has none. */
  trend?: readonly (number | null)[];
  /** One for each. */
  trendLabels?: readonly string[];
  trendValueLabel?: string;
  badge?: ReactNode;
  danger?: boolean;
}

/**
 * Only the title and the value are needed. Without a trend the list is empty, and no line is
 * drawn.
 */
export function KpiTile(props: KpiTileProps): ReactNode {
  const { title, value, sub, trend = [], trendLabels = [], trendValueLabel, badge, danger = false } = props;
  const label = (
    <span className="in-title">
      {title}
      {badge}
    </span>
  );
  // One week with a figure is enough for the line; nulls alone leave it out. A figure of 0 counts,
  // as only null is missing.
  const below = (
    <>
      {sub && <span className="in-sub">{sub}</span>}
      {trend.some((point) => point !== null) && (
        <Sparkline
          points={trend}
          labels={trendLabels}
          valueLabel={trendValueLabel}
          format={(point) => `${fixed(point, 1)}%`}
        />
      )}
    </>
  );
  return <StatTile label={label} value={value} sub={below} tone={danger ? 'bad' : undefined} />;
}
