// How the state of a workflow's run is called, and its badge.
import type { CSSProperties } from 'react';
import type { WorkflowStatus } from '#shared/service/workflows.ts';
import type { Translate } from '../../core/words/translate.ts';

const LOOKS: Readonly<Record<WorkflowStatus, [label: string, background: string, color: string]>> = {
  PENDING: ['Pending', '#475569', '#e2e8f0'],
  RUNNING: ['Running', '#1d4ed8', '#dbeafe'],
  PAUSED: ['Paused', '#a16207', '#fef3c7'],
  DONE: ['Done', '#16a34a', '#dcfce7'],
  FAILED: ['Failed', '#b91c1c', '#fecaca'],
  ABANDONED: ['Abandoned', '#52525b', '#e4e4e7'],
};

/** A status of a newer service is shown as it comes. */
export function statusLabel(status: string, t: Translate): string {
  const look = lookOf(status);
  return look ? t(`workflow.status.${status.toLowerCase()}`, { defaultValue: look[0] }) : status;
}

export function statusBadge(status: string): CSSProperties {
  const [, background, color] = lookOf(status) ?? LOOKS.PENDING;
  return {
    background,
    color,
    padding: '2px 8px',
    borderRadius: 999,
    fontSize: 11,
    fontWeight: 600,
    textTransform: 'uppercase',
  };
}

function lookOf(status: string) {
  return Object.hasOwn(LOOKS, status) ? LOOKS[status as WorkflowStatus] : undefined;
}
