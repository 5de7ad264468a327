// The ad agent's mark: a crow's head, looking for what shines.
import type { ReactNode } from 'react';

/**
 * Drawn on a grid of 24 by 24 that size stretches. The colour is that of the surrounding text, and
 * evenodd leaves the eye open. It is hidden from screen readers, so a name must stand beside it.
 */
export function CorvaneMarkGlyph({ size = 16 }: { size?: number }): ReactNode {
  return (
    <svg
      className="cv-mark"
      width={size}
      height={size}
      viewBox="0 0 24 24"
      focusable="false"
      aria-hidden="true"
    >
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M3 21c.3-3.700 1.500-6.500 2.600-8.700C6.800 6.900 9.600 3.500 13.200 3.500c2.900 0 4.900 1.700 5.700 4.200l3.600 2.300c.4.300.3.900-.2 1l-4.200.6c-.9 3.900-3.300 5.700-6.300 6.300L8.600 21Zm10.700-12.900a1.400 1.400 0 1 0 0 2.800 1.400 1.400 0 0 0 0-2.800Z"
      />
    </svg>
  );
}
