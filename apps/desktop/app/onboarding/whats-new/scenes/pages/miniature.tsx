// What the pages in the scenes are made of.
import type { ReactNode } from 'react';

/** A text that is too small to be read. */
export function Lines({ count }: { count: number }): ReactNode {
  return (
    <span className="wn-lines">
      {Array.from({ length: count }, (_, at) => (
        <i key={at} />
      ))}
    </span>
  );
}

export function Landscape(): ReactNode {
  return (
    <svg className="wn-landscape" viewBox="0 0 80 48" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
      <rect width="80" height="48" fill="var(--wn-sky)" />
      <circle cx="58" cy="14" r="6" fill="var(--wn-sun)" />
      <path d="M0 34 20 18l16 14 12-9 32 21v8H0z" fill="var(--wn-hill)" />
      <path d="M0 42c20-9 44-8 80-2v8H0z" fill="var(--wn-meadow)" />
    </svg>
  );
}

/** How high the bars are, of 100. They grow when they come into view. */
export function Bars({ heights, isShown }: { heights: readonly number[]; isShown: boolean }): ReactNode {
  return (
    <span className="wn-bars" data-shown={isShown || undefined}>
      {heights.map((height, at) => (
        <i key={at} style={{ height: `${height}%` }} />
      ))}
    </span>
  );
}
