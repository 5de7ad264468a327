// The pieces that a workspace's figures are drawn from: a ranked sheet, and what stands there meanwhile.
import type { ReactNode } from 'react';
import type { RankedRow } from '#shared/service/activity.ts';
import { RankedList } from '../../core/kit/figures/ranked-list.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import '../../core/kit/figures/figure-row.css';

export interface RankedSheetProps {
  title: string;
  rows: readonly RankedRow[];
  num(count: number): string;
  testId?: string;
}

export function RankedSheet({ title, rows, num, testId }: RankedSheetProps): ReactNode {
  const most = Math.max(1, ...rows.map(({ views }) => views));
  const items = rows.map(({ key, label = key, sub, views }) => ({
    key,
    label,
    sub,
    figure: num(views),
    share: views / most,
  }));
  return (
    <section className="ds-sheet wa-sheet" aria-label={title} data-testid={testId}>
      <h2>{title}</h2>
      {rows.length === 0 ? <p className="wa-none">—</p> : <RankedList items={items} />}
    </section>
  );
}

export function PeopleSkeleton(): ReactNode {
  return (
    <div aria-hidden="true">
      <div className="ds-figures" data-look="below">
        {[0, 1, 2, 3].map((at) => (
          <span key={at}>
            <Skeleton w={44} h={22} />
            <Skeleton w={78} h={10} style={{ marginTop: 6 }} />
          </span>
        ))}
      </div>
      {[0, 1, 2].map((at) => (
        <div className="wa-person" key={at}>
          <Skeleton w={32} h={32} r={999} />
          <span>
            <Skeleton w={140} h={12} />
            <Skeleton w={90} h={10} style={{ marginTop: 6 }} />
          </span>
          {[0, 1, 2].map((cell) => (
            <Skeleton key={cell} w={24} h={12} />
          ))}
        </div>
      ))}
    </div>
  );
}

/** Of the hub's section. */
export function KpiSkeleton(): ReactNode {
  return (
    <div className="wa-kpis" aria-hidden="true">
      {[0, 1, 2, 3].map((at) => (
        <div className="ds-stat" key={at}>
          <Skeleton w="55%" h={12} />
          <Skeleton w={64} h={28} style={{ marginTop: 8 }} />
          <Skeleton w="40%" h={10} style={{ marginTop: 8 }} />
        </div>
      ))}
    </div>
  );
}

/** Leads away from the page. */
export function ArrowOut(): ReactNode {
  return (
    <svg
      className="wa-out"
      width={13}
      height={13}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d="M7 17 17 7M8 7h9v9" />
    </svg>
  );
}
