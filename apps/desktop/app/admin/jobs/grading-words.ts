// What the cells of a grading run say.
import type { GradingRun, GradingStop } from '#shared/service/admin/jobs.ts';
import type { ToastKind } from '../../core/kit/notices/notices.ts';

/**
 * Turns the raw figures of grading runs, and the answer to a stop request, into the short texts
 * that the tables and toasts show. The functions are pure: those that need translated words are
 * handed the lookup, so they work outside of React. Values that are absent become a dash or a
 * sentence, never an empty cell.
 */
type Texts = (key: string, params?: Record<string, string>) => string;

/** "59s", "1m 0s", "2h 2m" */
export function fmtGradingTime(seconds?: number | null): string {
  // Checked apart from 0, which is a real duration and reads "0s".
  if (seconds === undefined || seconds === null) return '—';
  if (seconds < 60) return `${seconds}s`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes}m ${seconds % 60}s`;
  // From an hour on the seconds are dropped: 7325 seconds are 122 whole minutes, hence "2h 2m".
  return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** "2×3  3×10" */
export function panelSizesText(sizes: GradingRun['panelSizes']): string {
  // Sizes are object keys and so strings; comparing them as numbers puts 3 before 10.
  const rising = Object.entries(sizes).sort(([a], [b]) => Number(a) - Number(b));
  return rising.map(([size, count]) => `${size}×${count}`).join('  ') || '—';
}

/** A panel that had some of its seats, but not all. */
export function hadShortPanel(sizes: GradingRun['panelSizes'], configuredSize: number): boolean {
  return Object.keys(sizes).some((size) => Number(size) > 0 && Number(size) < configuredSize);
}

export function agreementText(agreement: number | null): string {
  // 0.876 becomes "88%". Only null means that there is no figure; an agreement of 0 reads "0%".
  return agreement === null ? '—' : `${Math.round(agreement * 100)}%`;
}

export function jobsText(jobs: GradingRun['jobs'], t: Texts): string {
  if (!jobs) return t('sysadmin.grading.jobsGone');
  return Object.entries(jobs)
    .map(([status, count]) => `${status.toLowerCase()} ${count}`)
    .join(', ');
}

/** What came of stopping a job. */
export function stopWords(stop: GradingStop, t: Texts): { words: string; kind: ToastKind } {
  const { found, cancelled, siblingsCancelled, priorStatus = '' } = stop;
  if (!found) return { words: t('sysadmin.grading.stopGone'), kind: 'error' };
  // The job exists, but there was nothing left to cancel. This has to come after the check of
  // `found`, which tells a missing job from one that is over.
  if (cancelled === 0)
    return { words: t('sysadmin.grading.stopAlreadyDone', { status: priorStatus }), kind: 'error' };
  // The other seats that were stopped along with it are counted in: 1 job and 2 siblings make "3".
  return {
    words: t('sysadmin.grading.stopped', { count: String(cancelled + siblingsCancelled) }),
    kind: 'success',
  };
}
