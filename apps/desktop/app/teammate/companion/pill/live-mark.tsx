// The teammate's mark as it lives: its halves stand level while somebody waits, and close when a file was found.
import type { CSSProperties, ReactNode } from 'react';
import type { MarkState } from './pill-words.ts';
import './pill.css';

export interface LiveMarkProps {
  state: MarkState;
  size?: number;
  /** Its name; without one it only accompanies words. */
  title?: string;
  style?: CSSProperties;
  testId?: string;
}

export function LiveMark({ state, size = 22, title, style, testId }: LiveMarkProps): ReactNode {
  const named = title ? ({ role: 'img', 'aria-label': title } as const) : { 'aria-hidden': true };
  return (
    <svg
      className="tc-mark"
      data-s={state}
      data-testid={testId}
      width={size}
      height={size}
      viewBox="-1 -1 34 34"
      style={style}
      {...named}
    >
      <path d="M15 8a12 12 0 0 0 0 24Z" />
      <path className="tc-mark-theirs" d="M18 1a12 12 0 0 1 0 24Z" />
      <circle cx="15" cy="20" r="12" />
    </svg>
  );
}
