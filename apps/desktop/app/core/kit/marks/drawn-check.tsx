// A tick that is drawn as one writes it.
import type { ReactNode } from 'react';
import './marks.css';

/**
 * `pathLength` makes tick and circle each count as 1 long, so one dash length covers either stroke
 * whatever its shape. `strokeWidth` is for the tick; the circle keeps its own.
 */
export function DrawnCheck({
  size = 22,
  strokeWidth = 2.4,
  isCircled,
}: {
  size?: number;
  strokeWidth?: number;
  isCircled?: boolean;
}): ReactNode {
  return (
    <svg className="ds-drawn-check" width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
      {isCircled && <path d="M12 2.5a9.5 9.5 0 1 1 0 19 9.5 9.5 0 1 1 0-19" pathLength={1} strokeWidth={1.8} />}
      <path
        d={isCircled ? 'M7.5 12.4l3.2 3.2 5.8-6.6' : 'M5 12.5l4.5 4.5L19 7.5'}
        pathLength={1}
        strokeWidth={strokeWidth}
      />
    </svg>
  );
}
