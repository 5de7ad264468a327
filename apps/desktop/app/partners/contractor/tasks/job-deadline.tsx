// How long a contractor still has for a job.
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { fmtDate } from '../../kit/fmt-date.ts';

const DAY_MS = 86_400_000;

export interface JobDeadlineProps {
  completionDays?: number | null;
  startedAt: string | null;
  /** Nothing is left to do. */
  complete: boolean;
}

export function JobDeadline({ completionDays, startedAt, complete }: JobDeadlineProps): ReactNode {
  const { t } = useTranslation();
  if (!completionDays) return null;
  if (complete)
    return (
      <span className="ct-deadline" data-state="finished">
        {t('contractor.tasks.finished')}
      </span>
    );
  if (!startedAt)
    return <span className="ct-deadline">{t('contractor.tasks.onceStarted', { days: completionDays })}</span>;
  const { due, days, state } = deadlineOf(completionDays, startedAt, Date.now());
  const date = (locale: string) => fmtDate(due, locale);
  return (
    <span className="ct-deadline" data-state={state}>
      {t(`contractor.tasks.${state === 'overdue' ? 'overdueSince' : 'leftUntil'}`, { days, date })}
    </span>
  );
}

/** `days` are those that are left, or by which it is too late; a part of a day that is left counts as one. */
export function deadlineOf(
  completionDays: number,
  startedAt: string,
  now: number,
): { due: string; days: number; state: 'overdue' | 'urgent' | 'calm' } {
  const due = Date.parse(startedAt) + completionDays * DAY_MS;
  const days = Math.ceil((due - now) / DAY_MS);
  const state = due < now ? 'overdue' : days <= 2 ? 'urgent' : 'calm';
  return { due: new Date(due).toISOString(), days: Math.abs(days), state };
}
