// The mark of the console, alone and beside its name.
import type { ReactNode } from 'react';
import './marks.css';

/** Steps that lead up to a diamond. Where it is small, there are fewer of them. */
export function ConsoleMark({ size = 18 }: { size?: number }): ReactNode {
  const isSmall = size <= 20;
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={isSmall ? 2.4 : 1.6}
      strokeLinejoin="round"
      strokeLinecap="round"
      focusable="false"
      aria-hidden="true"
    >
      <rect x="2" y="2" width="20" height="20" rx="5" />
      <path d={isSmall ? 'M6.5 17H11v-4.5h3' : 'M5.8 18h3.4v-3.4h3.4v-3.4h3'} />
      <path
        d={isSmall ? 'M16.2 5 19 7.8l-2.8 2.8-2.8-2.8z' : 'M16.6 4.6 19 7l-2.4 2.4L14.2 7z'}
        fill="currentColor"
        stroke="none"
      />
    </svg>
  );
}

export function Lockup({ size = 16 }: { size?: number }): ReactNode {
  return (
    <span className="kl-light-lockup" role="img" aria-label="Kelvora" style={{ fontSize: size }}>
      <ConsoleMark size={Math.round(size * 0.86)} />
      <span aria-hidden="true">Kelvora</span>
    </span>
  );
}
