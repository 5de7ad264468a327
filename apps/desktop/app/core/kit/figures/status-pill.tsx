// How a thing stands, in a word or two.
import type { ReactNode } from 'react';
import './status-pill.css';

export interface StatusPillProps {
  /** Plain without it. */
  tone?: 'good' | 'warn' | 'danger';
  /** For a status that has colours of its own. */
  className?: string;
  children: ReactNode;
}

export function StatusPill({ tone, className = '', children }: StatusPillProps): ReactNode {
  return (
    <span className={`ds-status ${className}`.trim()} data-tone={tone}>
      {children}
    </span>
  );
}
