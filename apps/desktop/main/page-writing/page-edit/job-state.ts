// What the editor is told of an edit while it runs, and when it has ended.
import type { EditCounts, InlineEditJobState } from '#shared/page/making/page-edit-job.ts';
import type { LocalJob } from '../job-table.ts';

const MOST_COUNTED = 100_000;
const COUNTS = ['updatedPlaces', 'translated', 'recalculatedCells', 'linkFailed'] as const;

export function inlineJobState(
  jobId: string,
  job: LocalJob | undefined,
  more: { estimateMs?: number } = {},
): InlineEditJobState {
  // The shell would go on asking for ever after one that it can't read.
  if (!job) return { jobId, status: 'failed', error: 'gone' };
  const about = { jobId, startedAt: job.createdAt, ...more };
  const result = job.resultRef ?? {};
  const progress = result.progress ?? {};
  if (job.status === 'QUEUED') return { ...about, status: 'queued', phase: 'starting' };
  if (job.status === 'RUNNING') {
    const edits = progress.edits ?? result.edits;
    return {
      ...about,
      status: 'running',
      phase: phaseIn(progress.label),
      ...(typeof edits === 'number' && { edits }),
    };
  }
  if (job.status === 'CANCELLED') return { ...about, status: 'stopped' };
  if (job.status !== 'COMPLETED') return { ...about, status: 'failed', error: errorIn(job.lastError) };
  const note = typeof result.note === 'string' ? result.note.trim().slice(0, 240) : '';
  return {
    ...about,
    status: 'done',
    edits: Number(result.edits) || 0,
    changed: idsIn(result.changed),
    ...countsIn(result),
    ...(note && { note }),
  };
}

function phaseIn(label: unknown): string {
  return (
    String(label ?? '')
      .replace(/[^a-z_]/g, '')
      .slice(0, 40) || 'starting'
  );
}

function errorIn(lastError: string | null): string {
  return (
    (lastError ?? 'failed')
      .split(':')[0]!
      .replace(/^page_edit_/, '')
      .slice(0, 40) || 'failed'
  );
}

function idsIn(value: unknown): string[] {
  return (Array.isArray(value) ? value : [])
    .map((id) => String(id ?? '').slice(0, 64))
    .filter(Boolean)
    .slice(0, 200);
}

function countsIn(result: Record<string, unknown>): EditCounts {
  return Object.fromEntries(
    COUNTS.flatMap((name) => {
      const count = result[name];
      return Number.isInteger(count) && (count as number) > 0
        ? [[name, Math.min(count as number, MOST_COUNTED)]]
        : [];
    }),
  );
}
