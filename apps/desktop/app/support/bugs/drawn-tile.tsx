// A picture at the head of a dialog, drawn line by line.
import type { ReactNode } from 'react';

export function DrawnTile(): ReactNode {
  return (
    <span className="bg-tile" aria-hidden="true">
      <svg className="ds-drawn-check" width="28" height="28" viewBox="0 0 24 24" strokeWidth="1.6">
        <path pathLength={1} d="M8 9a4 4 0 0 1 8 0v6a4 4 0 0 1-8 0z" />
        <path pathLength={1} d="M9 5.6 7.5 3.5M15 5.6l1.5-2.1M12 9v10" />
        <path pathLength={1} d="M8 11H4M8 15l-3.5 2M16 11h4M16 15l3.5 2" />
      </svg>
    </span>
  );
}
