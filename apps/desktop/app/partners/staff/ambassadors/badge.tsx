import type { ReactNode } from 'react';
import { StatusBadge, statusText, type Tone } from '../../kit/status-badge.tsx';

const TONES: Readonly<Record<string, Tone>> = {
  PENDING: 'amber',
  CHANGES_REQUESTED: 'amber',
  AT_RISK: 'amber',
  APPROVED: 'green',
  ACTIVE: 'green',
  DECLINED: 'red',
  REVOKED: 'red',
  SUSPENDED: 'red',
};

/** How an application, an ambassador or an activity stands. Without a text the status speaks for itself. */
export function Badge({ status, text }: { status: string; text?: string }): ReactNode {
  const tone = Object.hasOwn(TONES, status) ? TONES[status]! : 'grey';
  return <StatusBadge tone={tone}>{text ?? statusText(status)}</StatusBadge>;
}
