// What the editor is told of an element while it is made, and when it has ended.
import type { ElementJobState } from '#shared/page/making/element-job.ts';
import type { LocalJob } from '../job-table.ts';

export function elementJobState(jobId: string, job: LocalJob): ElementJobState {
  // A creation time of 0 counts as none, and startedAt is left out.
  const startedAt = job.createdAt ? { startedAt: job.createdAt } : {};
  switch (job.status) {
    case 'QUEUED':
      return { jobId, status: 'queued', label: 'waiting', ...startedAt };
    case 'RUNNING': {
      // Only lower-case letters and underscores stay: CHECK 12 loses everything and is told as
      // starting.
      const label = String(job.resultRef?.progress?.label ?? '').replace(/[^a-z_]/g, '');
      return { jobId, status: 'running', label: label.slice(0, 40) || 'starting', ...startedAt };
    }
    case 'COMPLETED': {
      const { outerHTML, usesRuntime } = job.resultRef ?? {};
      // A completed job without markup has nothing to put into the page, so it is told as failed.
      if (typeof outerHTML !== 'string' || !outerHTML) return { jobId, status: 'failed', error: 'empty' };
      return { jobId, status: 'done', outerHTML, ...(usesRuntime === true && { usesRuntime }) };
    }
    case 'CANCELLED':
      return { jobId, status: 'stopped' };
    default: {
      // element_busy: try later loses its prefix and all from the colon on, which leaves busy.
      const [code] = (job.lastError || 'failed').replace(/^element_/, '').split(':');
      return { jobId, status: 'failed', error: code!.slice(0, 40) };
    }
  }
}
