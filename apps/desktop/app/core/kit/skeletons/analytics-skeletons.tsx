// What dashboards show while their data loads: blocks in the places and sizes of what is coming.

import type { ReactNode } from 'react';
import { useTranslation } from '../../words/provider.tsx';
import { useHandOff } from '../movement/hand-off.ts';
import { ANALYTICS_HANDOFF, readRange } from './analytics-range.ts';
import './page-skeletons.css';
import { Skeleton, enterOrStill as slot } from './skeleton.tsx';

/**
 * Passed down to `enterOrStill`, which then gives the class alone, without `ds-enter` and its
 * delay.
 */
interface StillProps {
  /** Drawn in place, without the entrance. */
  still?: boolean;
}

/**
 * Enters at step 2, that is after 120 ms, as one block. The widths inside a row serve as React
 * keys too, so they must differ from one another.
 */
export function TableSheetSkeleton({ rows = 6, still = false }: StillProps & { rows?: number }): ReactNode {
  return (
    <div {...slot(still, 2, 'ds-sheet rc-sheet')} aria-hidden="true">
      <div className="rc-sheet-head">
        <Skeleton w={170} h={16} />
        <Skeleton w={132} h={32} r={9} />
      </div>
      <div className="rc-toolbar">
        <Skeleton h={34} r={10} style={{ flex: '1 1 260px' }} />
        <Skeleton w={220} h={32} r={9} />
      </div>
      <div className="rc-grid">
        <div className="rc-strip" />
        {Array.from({ length: rows }, (_, row) => (
          <div className="rc-row" key={row}>
            {[24, '28%', '18%', '14%'].map((width) => (
              <Skeleton key={width} w={width} h={11} />
            ))}
            <Skeleton w={64} h={11} style={{ marginInlineStart: 'auto' }} />
          </div>
        ))}
      </div>
    </div>
  );
}

interface AnalyticsHeaderProps extends StillProps {
  workspaceName?: string;
  sub?: ReactNode;
  right?: ReactNode;
  untitled?: boolean;
}

/**
 * Unlike the blocks, this isn't hidden from screen readers, since it carries real words.
 * `untitled` drops both the workspace's name and the heading but keeps the line below them. Where
 * `right` is null or left out, a placeholder takes its place.
 */
export function AnalyticsHeader({
  workspaceName,
  sub,
  still = false,
  right,
  untitled,
}: AnalyticsHeaderProps): ReactNode {
  const { t } = useTranslation();
  return (
    <header {...slot(still, 0, 'wa-head')}>
      <div>
        {workspaceName && !untitled && <p className="wa-eyebrow">{workspaceName}</p>}
        {!untitled && <h1>{t('drive.analytics', { defaultValue: 'Analytics' })}</h1>}
        <p className="wa-sub">{sub}</p>
      </div>
      {right ?? <Skeleton w={228} h={36} r={10} />}
    </header>
  );
}

/**
 * Continues the order that the header begins at step 0: tiles after 60 ms, the chart after 120,
 * the two lists after 180. The bars' heights come from a formula, so they look uneven but are the
 * same on every render: 22%, 59%, 36% and so on, between 22 and 81. The rows of the lists shrink
 * from 70% to 34%.
 */
export function AnalyticsSkeleton({ still = false }: StillProps): ReactNode {
  return (
    <>
      <div {...slot(still, 1, 'wa-kpis')} aria-hidden="true">
        {[0, 1, 2, 3].map((tile) => (
          <StatBlocks key={tile} label={96} value={64} sub={110} />
        ))}
      </div>
      <div {...slot(still, 2, 'ds-sheet wa-sheet')} aria-hidden="true">
        <Skeleton w={150} h={16} style={{ marginBottom: 18 }} />
        <div className="wa-bars" dir="ltr">
          {Array.from({ length: 30 }, (_, bar) => (
            <Skeleton key={bar} h={`${22 + ((37 * bar) % 60)}%`} r={3} style={{ flex: 1 }} />
          ))}
        </div>
      </div>
      <div {...slot(still, 3, 'wa-two')} aria-hidden="true">
        {['left', 'right'].map((side) => (
          <div className="ds-sheet wa-sheet" key={side}>
            <Skeleton w={120} h={15} style={{ marginBottom: 16 }} />
            {[0, 1, 2, 3].map((row) => (
              <div className="wa-row" key={row}>
                <Skeleton w={`${70 - 12 * row}%`} h={11} />
                <Skeleton h={4} style={{ marginTop: 8 }} />
              </div>
            ))}
          </div>
        ))}
      </div>
    </>
  );
}

export function AnalyticsPageSkeleton(props: { workspaceName?: string; untitled?: boolean }): ReactNode {
  const { t } = useTranslation();
  // One answer for the header and the blocks, so that they either all enter or all stand still.
  const still = useHandOff(ANALYTICS_HANDOFF);
  // Read from this device during rendering, so the line below the heading names the remembered
  // span at once. A missing or unknown value gives 90.
  const days = readRange();
  const sub = t('analyticsPage.windowSub', {
    n: days,
    defaultValue: `Last ${days} days across your published sites`,
  });
  // `still` and `sub` follow the spread props, so a caller can't replace them. `right` isn't
  // passed, which leaves the header's placeholder in place.
  return (
    <div className="wa" data-testid="analytics-page-skeleton" aria-busy="true">
      <AnalyticsHeader {...props} still={still} sub={sub} />
      <AnalyticsSkeleton still={still} />
    </div>
  );
}

/** The list icon. */
export function ListGlyph(): ReactNode {
  // The three strokes of length .01 show as dots, because round caps are drawn around them. The
  // colour is that of the surrounding text.
  return (
    <svg
      width={15}
      height={15}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.9}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M8 6h13M8 12h13M8 18h13M3 6h.01M3 12h.01M3 18h.01" />
    </svg>
  );
}

/**
 * The three figures are widths in pixels, not contents; the heights are fixed here.
 */
function StatBlocks({ label, value, sub }: { label: number; value: number; sub: number }): ReactNode {
  return (
    <div className="ds-stat">
      <Skeleton w={label} h={12} />
      <div className="ds-stat-value">
        <Skeleton w={value} h={28} style={{ marginBottom: 3 }} />
      </div>
      <Skeleton w={sub} h={11} />
    </div>
  );
}
