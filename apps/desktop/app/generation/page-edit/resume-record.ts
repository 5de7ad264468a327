// Remembers the change that runs in this window, so that it is followed on after a reload.

export const RESUME_KEY = 'lx_page_edit_run';

export interface ResumeRecord {
  jobId: string;
  pagePath: string;
  prompt: string;
  /** The page as it was; missing when it was too long to keep. */
  before?: string;
}

export function keepRecord({ before, ...record }: ResumeRecord): void {
  if (!store({ ...record, before })) store(record);
}

export function readRecord(): ResumeRecord | null {
  try {
    const record = JSON.parse(sessionStorage.getItem(RESUME_KEY) ?? 'null');
    const isWhole = ['jobId', 'pagePath', 'prompt'].every((name) => typeof record?.[name] === 'string');
    return isWhole ? record : null;
  } catch {
    return null;
  }
}

export function forgetRecord(): void {
  try {
    sessionStorage.removeItem(RESUME_KEY);
  } catch {
    // Nothing was kept either.
  }
}

function store(record: ResumeRecord): boolean {
  try {
    sessionStorage.setItem(RESUME_KEY, JSON.stringify(record));
    return true;
  } catch {
    return false;
  }
}
