import type { ReactNode } from 'react';

/** Its path has the length 1, so that it can be drawn in. */
export function Check(): ReactNode {
  return (
    <svg className="tsrc-check" width="18" height="18" viewBox="0 0 18 18" fill="none" aria-hidden="true">
      <path
        d="M3.5 9.5l3.6 3.6L14.5 5.4"
        pathLength="1"
        stroke="currentColor"
        strokeWidth="2"
        strokeLinecap="round"
      />
    </svg>
  );
}
