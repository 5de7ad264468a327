// The small pictures of the analysis.
import type { ReactNode } from 'react';

/**
 * A quarter arc over a faint full ring. The drawing itself stands still, so any turning has to
 * come from the style of `an-spinner`. It is hidden from screen readers: whoever uses it must say
 * in words that something is at work.
 */
export function Spinner({ size = 14 }: { size?: number }): ReactNode {
  return (
    <svg className="an-spinner" width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <circle cx="12" cy="12" r="9" stroke="currentColor" strokeWidth="3" opacity="0.25" />
      <path d="M12 3a9 9 0 0 1 9 9" stroke="currentColor" strokeWidth="3" strokeLinecap="round" />
    </svg>
  );
}

/**
 * Takes its colour from the text around it, and is hidden from screen readers, so a button needs
 * words besides.
 */
export function DownloadIcon({ size = 16 }: { size?: number }): ReactNode {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill="none" aria-hidden="true">
      <path
        d="M12 4v11m-4.5-4.5L12 15l4.5-4.5M4 16v3a1.5 1.5 0 0 0 1.5 1.5h13A1.5 1.5 0 0 0 20 19v-3"
        stroke="currentColor"
        strokeWidth="1.9"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  );
}
