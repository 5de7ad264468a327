// How an application, a partner, a task or a payment stands, in a small pill. Each programme says which status has which tone.
import type { ReactNode } from 'react';
import './status-badge.css';

export type Tone = 'amber' | 'green' | 'red' | 'grey' | 'light' | 'blue' | 'indigo';

export function StatusBadge({ tone, children }: { tone: Tone; children: ReactNode }): ReactNode {
  return (
    <span className="pk-badge" data-tone={tone}>
      {children}
    </span>
  );
}

/** Of contractors, their applications, jobs and tasks. What isn't here is light grey. */
export const TASK_COLORS: Readonly<Record<string, Tone>> = {
  PENDING: 'amber',
  CHANGES_REQUESTED: 'amber',
  DONE: 'amber',
  APPROVED: 'green',
  ACTIVE: 'green',
  DECLINED: 'red',
  REVOKED: 'red',
  WORKING: 'blue',
  PAID: 'indigo',
};

/** In capital letters. Without a label the status speaks for itself. */
export function StatusPill({ status, label }: { status: string; label?: string }): ReactNode {
  const tone = Object.hasOwn(TASK_COLORS, status) ? TASK_COLORS[status]! : 'light';
  return <StatusBadge tone={tone}>{(label ?? statusText(status)).toUpperCase()}</StatusBadge>;
}

/** "CHANGES REQUESTED" */
export function statusText(status: string): string {
  return status.replaceAll('_', ' ');
}
