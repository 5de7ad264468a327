// A placeholder block in the size of what is coming, and the staggered entrance of a page's blocks.

import type { CSSProperties, ReactNode } from 'react';
import '../figures/figures.css';

export interface SkeletonProps {
  /** Pixels, or a percentage; without it the block takes the width it is given. */
  w?: number | string;
  h?: number | string;
  /** 999 gives a circle or a pill. */
  r?: number;
  style?: CSSProperties;
}

export function Skeleton({ w, h, r = 6, style }: SkeletonProps): ReactNode {
  return <span className="ds-skeleton" style={{ width: w, height: h, borderRadius: r, ...style }} />;
}

/** What a block needs to enter at its place in the page's order. */
export function enter(index: number, className = ''): { className: string; style: CSSProperties } {
  return { className: `${className} ds-enter`.trim(), style: { animationDelay: `${index * 60}ms` } };
}

/** The same, or the class alone for a block that is drawn in place. */
export function enterOrStill(
  still: boolean,
  index: number,
  className = '',
): { className: string; style?: CSSProperties } {
  return still ? { className } : enter(index, className);
}
