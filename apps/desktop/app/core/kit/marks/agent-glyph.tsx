// Vyr's face as a line drawing, for the rail and beside labels. It blinks as its place is entered or pointed at.

import type { ReactNode } from 'react';
import './agent-glyph.css';

export function AgentGlyph({
  size = 24,
  strokeWidth = 1.8,
}: {
  size?: number;
  strokeWidth?: number;
}): ReactNode {
  return (
    <svg
      className="zam-glyph"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      focusable="false"
      aria-hidden="true"
    >
      <rect x="3.4" y="3.4" width="17.2" height="17.2" rx="6" stroke="currentColor" strokeWidth={strokeWidth} />
      <g transform="rotate(-7 9.4 12)">
        <rect className="zam-eye" x="8.1" y="8.6" width="2.6" height="6.4" rx="1.3" />
      </g>
      <g transform="rotate(7 14.6 12)">
        <rect className="zam-eye" x="13.3" y="8.6" width="2.6" height="6.4" rx="1.3" />
      </g>
    </svg>
  );
}
