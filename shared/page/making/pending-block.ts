// The placeholder that stands in a page while an element is made for that place. It is saved with the page, so that the
// making goes on after a reload.
import { attributeSpans, skipElement, TagReader } from '../markup-tags.ts';
import type { ElementJobInput } from './element-job.ts';

/** Its value is the kind of the element. */
export const PENDING_ATTR = 'data-lx-pending';
export const PENDING_ID_ATTR = 'data-lx-pending-id';
/** The dataset that the element reads, and where it comes from ("search", "generate", "explainer"). */
export const PENDING_DATASET_ATTR = 'data-lx-pending-dataset';
export const PENDING_SOURCE_ATTR = 'data-lx-pending-source';
/** The job that makes it now. That of a film begins with "motion:". */
export const PENDING_JOB_ATTR = 'data-lx-pending-job';
export const MOTION_PREFIX = 'motion:';

/** What is asked for when a job begins; the shell adds the page. */
export type PendingRequest = Omit<ElementJobInput, 'pagePath'>;

/** What becomes of the job of a placeholder. */
export interface PendingState {
  /** "ask": there is no job, and the person says what they want. "elsewhere": another device makes it. */
  status: 'ask' | 'running' | 'done' | 'failed' | 'elsewhere';
  /** The phase of a running job. */
  label?: string;
  startedAt?: number;
  /** The address of a picture that shows how far it is. */
  preview?: string;
  jobId?: string;
  error?: string;
}

/** The page for those who don't write it: a placeholder has only the words that ask for something. */
export function withoutPendingBlocks(html: string): string {
  if (!html.includes(PENDING_ATTR)) return html;
  const tags = new TagReader(html);
  let page = '';
  let from = 0;
  while (tags.next()) {
    const { kind, start, nameEnd } = tags;
    if (kind !== 'open' || !attributeSpans(html, nameEnd).some(({ name }) => name === PENDING_ATTR)) continue;
    const end = skipElement(tags);
    if (end < 0) break;
    page += html.slice(from, start);
    from = end;
  }
  return page + html.slice(from);
}

export function newPendingId(now = Date.now()): string {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  return `lxp_${now.toString(36)}${random}`;
}

/** When the placeholder with this id was made. */
export function pendingSince(id: string): number {
  return Number.parseInt(id.slice('lxp_'.length, -6), 36) || 0;
}

export function isPendingId(id: unknown): id is string {
  return typeof id === 'string' && /^lxp_[\w-]{6,48}$/.test(id);
}
