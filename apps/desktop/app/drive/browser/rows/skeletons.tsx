// The placeholders of a listing, in the shapes of its rows and tiles.

import { type CSSProperties, type ReactNode, useEffect, useState } from 'react';
import './rows.css';
import type { SkeletonPlan, SkeletonShape } from './skeleton-plan.ts';

/** What comes within this time comes without a placeholder before it. */
const SHAPE_AFTER_MS = 160;

/** A placeholder for what will probably be there before anybody could see it, unless it is late already. Once drawn, it stays. */
export function SoonThere({ isLate = false, children }: { isLate?: boolean; children: ReactNode }): ReactNode {
  const [isDue, setDue] = useState(isLate);
  useEffect(() => {
    const timer = setTimeout(setDue, SHAPE_AFTER_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return isDue && children;
}

const NAME_WIDTHS = ['72%', '60%', '48%'];

export function SkeletonList({ plan }: { plan: SkeletonPlan }): ReactNode {
  return (
    <div className="dr-skeletons" aria-hidden="true">
      {plan.rows.map((shape, index) => (
        <div className="dr-row" key={index} style={slot(index)}>
          <Bar width={shape.folder ? 20 : 30} height={shape.folder ? 16 : 30} radius={shape.folder ? 4 : 9} />
          <Line width={`${[34, 26, 42, 30][index % 4]}%`} size={14} />
        </div>
      ))}
    </div>
  );
}

export function SkeletonGrid({ plan }: { plan: SkeletonPlan }): ReactNode {
  return (
    <div className="dr-skeletons" aria-hidden="true">
      {plan.sectioned && plan.folders.length > 0 && <SectionBar width={58} />}
      <div className="dr-tiles">
        {plan.folders.map((shape, index) => (
          <FolderTile key={index} shape={shape} index={index} />
        ))}
      </div>
      {plan.sectioned && plan.pages.length > 0 && <SectionBar width={46} />}
      <div className="dr-cards">
        {plan.pages.map((shape, index) => (
          <PageTile
            key={index}
            shape={shape}
            index={plan.folders.length + index}
            restoreLabel={plan.trash ? plan.restoreLabel : undefined}
          />
        ))}
      </div>
    </div>
  );
}

export function FolderTile({ shape, index }: { shape: SkeletonShape; index: number }): ReactNode {
  return (
    <div className="dr-tile" style={slot(index)}>
      <span className={shape.pics ? 'dr-tile-pics' : 'dr-tile-glyph'}>
        <Bar width={shape.pics ? 32 : 20} height={shape.pics ? 24 : 16} radius={shape.pics ? 5 : 4} />
      </span>
      <span className="dr-tile-text">
        <Line width={NAME_WIDTHS[index % 3]!} size={14} />
        {shape.who && <SubLine who={shape.who} />}
      </span>
      <span className="dr-tile-end" />
    </div>
  );
}

/** As tall as a line of text in its type size. */
export function Line({ width, size }: { width: string; size: number }): ReactNode {
  return (
    <span className="dr-line" style={{ fontSize: size }}>
      {'\u00a0'}
      <i className="dr-shimmer" style={{ width }} />
    </span>
  );
}

function PageTile(props: { shape: SkeletonShape; index: number; restoreLabel?: string }): ReactNode {
  return (
    <div className="dr-card" style={slot(props.index)}>
      <span className="dr-card-picture dr-shimmer" />
      <span className="dr-card-text">
        <Line width={NAME_WIDTHS[props.index % 3]!} size={14} />
        {props.restoreLabel ? (
          <Line width="40%" size={13} />
        ) : (
          props.shape.who && <SubLine who={props.shape.who} />
        )}
      </span>
    </div>
  );
}

function SubLine({ who }: { who: 'shared' | 'owner' }): ReactNode {
  return (
    <span className="dr-subline">
      {who === 'shared' && <Bar width={12} height={12} radius={3} />}
      <Bar width={who === 'shared' ? 14 : 15} height={who === 'shared' ? 14 : 15} radius={8} />
      <Line width={who === 'shared' ? '70%' : '52%'} size={13} />
    </span>
  );
}

function SectionBar({ width }: { width: number }): ReactNode {
  return (
    <div className="dr-section">
      <Bar width={width} height={10} radius={5} />
    </div>
  );
}

function Bar({ width, height, radius }: { width: number; height: number; radius: number }): ReactNode {
  return <i className="dr-shimmer" style={{ width, height, borderRadius: radius }} />;
}

/** The shimmer runs down the listing, one slot after the other. */
function slot(index: number): CSSProperties {
  return { '--slot': index } as CSSProperties;
}
