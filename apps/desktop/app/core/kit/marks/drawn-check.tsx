// A tick that is drawn as one writes it.
import type { ReactNode } from 'react';
import './marks.css';

export function DrawnCheck({
  size = 22,
  strokeWidth = 2.4,
}: {
  size?: number;
  strokeWidth?: number;
}): ReactNode {
  return (
    <svg className="ds-drawn-check" width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
      <path d="M5 12.5l4.5 4.5L19 7.5" pathLength={1} strokeWidth={strokeWidth} />
    </svg>
  );
}
