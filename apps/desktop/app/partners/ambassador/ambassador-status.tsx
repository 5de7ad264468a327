// How an application, an ambassador, or something that they have done stands.
import type { ReactNode } from 'react';
import { StatusBadge, type Tone } from '../kit/status-badge.tsx';

const TONES: Readonly<Record<string, Tone>> = {
  PENDING: 'amber',
  CHANGES_REQUESTED: 'amber',
  AT_RISK: 'amber',
  APPROVED: 'green',
  ACTIVE: 'green',
  VERIFIED: 'green',
  DECLINED: 'red',
  REVOKED: 'red',
  SUSPENDED: 'red',
  REJECTED: 'red',
};

export function statusBadge(status: string, label: string): ReactNode {
  return <StatusBadge tone={Object.hasOwn(TONES, status) ? TONES[status]! : 'grey'}>{label}</StatusBadge>;
}
