// What a verification is shown by, in its list and when it is opened.
import type { ReactNode } from 'react';
import type { VerifyJob } from '#shared/service/admin/page-verify.ts';
import { fmt } from '../charts/numbers.ts';
import { fmtUsd } from '../generation/usage.ts';
import { Pill } from '../kit/pieces.tsx';
import './page-verify.css';
import { resultLabel, resultTone } from './result-label.ts';

const PRICED_SINCE = 'Priced from 2026-09-27; earlier jobs recorded tokens only';

/**
 * The keys are the values of the status filter, with the empty one for no filter, and
 * page-verify.tsx hands the whole object to its Choice as options.
 */
export const STATUS_LABELS = {
  '': 'All',
  QUEUED: 'Queued',
  RUNNING: 'Running',
  COMPLETED: 'Completed',
  FAILED: 'Failed',
  CANCELLED: 'Stopped',
} as const;

/**
 * The log is read again, and the Stop button offered, for as long as this holds; a status that
 * isn't one of these two counts as ended.
 */
export const isOpenJob = ({ status }: VerifyJob): boolean => status === 'QUEUED' || status === 'RUNNING';

/**
 * While a job is open its status is shown, and resultTone and resultLabel are asked only after it
 * has ended.
 */
export function OutcomePill({ job }: { job: VerifyJob }): ReactNode {
  if (!isOpenJob(job)) return <Pill tone={resultTone(job)}>{resultLabel(job)}</Pill>;
  return <Pill tone="info">{job.status === 'QUEUED' ? 'queued' : 'running'}</Pill>;
}

/**
 * Missing token counts are taken as 0, and a sum of 0 shows a dash even when a cost is recorded.
 * With tokens, an undefined cost shows "n/a", while a cost of 0 is still formatted as a price.
 */
export function Cost({ job }: { job: VerifyJob }): ReactNode {
  const { tokens, costUsd } = job.result?.fix ?? {};
  const [tokensIn, tokensOut] = [tokens?.in ?? 0, tokens?.out ?? 0];
  if (tokensIn + tokensOut === 0) return <span className="sapv-none">—</span>;
  return (
    <span className="sapv-cost">
      {costUsd === undefined ? (
        <span className="sapv-none" title={PRICED_SINCE}>
          n/a
        </span>
      ) : (
        <span>{fmtUsd(costUsd)}</span>
      )}
      <small>
        {fmt(tokensIn)} in · {fmt(tokensOut)} out
      </small>
    </span>
  );
}

export interface FileLinksProps {
  job: Pick<VerifyJob, 'editorPath' | 'publishedUrl'>;
  /** They stand in a line with other things. */
  inline?: boolean;
}

/** A press on one opens it, and nothing that it lies in. */
export function FileLinks({ job: { editorPath, publishedUrl }, inline = false }: FileLinksProps): ReactNode {
  // React writes a data attribute of false as the text "false", which a selector for its mere
  // presence would match; undefined leaves it out.
  return (
    <span className="sapv-links" data-inline={inline || undefined}>
      <Way to={editorPath} label="Editor ↗" none="no editor" />
      <Way to={publishedUrl} label="Published ↗" none="not published" />
    </span>
  );
}

/**
 * An empty address is treated like a missing one, so no link is drawn that would lead back to the
 * current page.
 */
function Way({ to, label, none }: { to: string | undefined; label: string; none: string }): ReactNode {
  if (!to) return <span className="sapv-none">{none}</span>;
  return (
    <a href={to} target="_blank" rel="noreferrer" onClick={(event) => event.stopPropagation()}>
      {label}
    </a>
  );
}
