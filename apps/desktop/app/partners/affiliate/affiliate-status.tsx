// How an application or a partner stands.
import type { ReactNode } from 'react';
import type { Translate } from '../../core/words/translate.ts';
import { StatusBadge, statusText, type Tone } from '../kit/status-badge.tsx';

const TONES: Readonly<Record<string, Tone>> = {
  PENDING: 'amber',
  CHANGES_REQUESTED: 'amber',
  APPROVED: 'green',
  ELIGIBLE: 'green',
  DECLINED: 'red',
  REVOKED: 'red',
  SUSPENDED: 'red',
};

/** A status that has no text of its own speaks for itself. */
export function statusBadge(status: string, t: Translate): ReactNode {
  const tone = Object.hasOwn(TONES, status) ? TONES[status]! : 'grey';
  const label = t(`affiliate.statusLabel.${status}`, { defaultValue: statusText(status) });
  return <StatusBadge tone={tone}>{label}</StatusBadge>;
}
