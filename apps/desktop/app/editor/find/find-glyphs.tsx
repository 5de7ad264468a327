// The small signs of the find bar and of quick open.
import type { ReactNode } from 'react';

/**
 * Drawn a little larger than the others, at 16 instead of 14.
 */
export const Magnifier = () => glyph('M11 4.5a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13zM16 16l4 4', 16);
export const Cross = () => glyph('M6 6l12 12M18 6L6 18');
export const ChevronUp = () => glyph('M6 15l6-6 6 6');
export const ChevronDown = () => glyph('M6 9l6 6 6-6');
export const ChevronRight = () => glyph('M9 6l6 6-6 6');

/**
 * Paths are drawn on a grid of 24 by 24 and scaled to `size`. The sign takes the text colour
 * around it and is hidden from screen readers, so its button needs a label.
 */
function glyph(d: string, size = 14): ReactNode {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={2}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={d} />
    </svg>
  );
}
