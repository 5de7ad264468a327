/*
 * Draws a bar whose width comes from a style variable, and tells screen readers the same progress
 * in whole percent.
 */
import type { CSSProperties, ReactNode } from 'react';
import './transfers.css';

/** Null: it moves, and nobody knows how far. */
export function ProgressBar({ label, fraction }: { label: string; fraction: number | null }): ReactNode {
  // Rounded down, so 0.996 reads as 99. The drawn width is at least 3%, so a start can be seen.
  const percent = fraction === null ? undefined : Math.floor(fraction * 100);
  return (
    <span
      className="tt-progress"
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      data-unknown={fraction === null || undefined}
      style={
        { '--tt-done': fraction === null ? undefined : `${Math.max(3, fraction * 100)}%` } as CSSProperties
      }
    />
  );
}
