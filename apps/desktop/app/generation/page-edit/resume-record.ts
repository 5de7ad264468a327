// Remembers the changes that run in this window, one for each page: each is followed on when its page opens again, also after a
// reload.
import { afterMove } from '#shared/files/drive-path.ts';

export const RESUME_KEY = 'lx_page_edit_run';

export interface ResumeRecord {
  /** Empty while the service hasn't taken the request: nothing can be followed on then, and the request goes back. */
  jobId: string;
  pagePath: string;
  prompt: string;
  /** The page as it was; missing when it was too long to keep. */
  before?: string;
}

export function keepRecord({ before, ...record }: ResumeRecord): void {
  const others = othersThan(record.pagePath);
  if (!store([...others, { ...record, before }])) store([...others, record]);
}

export function readRecord(pagePath: string): ResumeRecord | null {
  return records().find((record) => record.pagePath === pagePath) ?? null;
}

export function forgetRecord(pagePath: string): void {
  store(othersThan(pagePath));
}

/** Pages have got another name while others were open. */
export function moveRecords(from: string, to: string): void {
  store(records().map((record) => ({ ...record, pagePath: afterMove(record.pagePath, from, to) })));
}

function othersThan(pagePath: string): ResumeRecord[] {
  return records().filter((record) => record.pagePath !== pagePath);
}

function records(): ResumeRecord[] {
  try {
    const kept: unknown = JSON.parse(sessionStorage.getItem(RESUME_KEY) ?? '[]');
    return Array.isArray(kept) ? kept.filter(isWhole) : [];
  } catch {
    return [];
  }
}

function isWhole(record: Partial<ResumeRecord> | null): record is ResumeRecord {
  return [record?.jobId, record?.pagePath, record?.prompt].every((value) => typeof value === 'string');
}

function store(kept: readonly ResumeRecord[]): boolean {
  try {
    if (kept.length > 0) sessionStorage.setItem(RESUME_KEY, JSON.stringify(kept));
    else sessionStorage.removeItem(RESUME_KEY);
    return true;
  } catch {
    return false;
  }
}
