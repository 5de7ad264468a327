// A page, for a file that can't be shown before it is here.
import type { ReactNode } from 'react';

export function PageGlyph(): ReactNode {
  return (
    <svg className="tw-page" width={34} height={40} viewBox="0 0 34 40" fill="none" aria-hidden="true">
      <path d="M4 1.5h18.5L32.5 11v25a2.5 2.5 0 0 1-2.5 2.5H4A2.5 2.5 0 0 1 1.5 36V4A2.5 2.5 0 0 1 4 1.5Z" />
      <path d="M22.5 1.5V8.5A2.5 2.5 0 0 0 25 11h7.5" />
      <path d="M8 17h18M8 22h18M8 27h18M8 32h11" />
    </svg>
  );
}
