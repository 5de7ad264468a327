// A film that is still on its way into a page, kept for as long as the window's tab lives: a reload takes nothing away.

export const VIDEO_RESUME_KEY = 'lx_motion_insert';
export const VIDEO_RESUME_TTL_MS = 30 * 60 * 1000;

export interface SavedVideo {
  pagePath: string;
  explainerPath: string;
  title: string;
  /** Where the person has asked for it. */
  from: string;
  anchorEleId: string | null;
  targetEleId: string | null;
  oldKey8: string | null;
  /** The job that prepares the film. */
  jobId: string | null;
  at: number;
}

export function readSavedVideo(now = Date.now()): SavedVideo | null {
  try {
    const record = JSON.parse(sessionStorage.getItem(VIDEO_RESUME_KEY) ?? 'null') as SavedVideo | null;
    const { pagePath, explainerPath, at } = record ?? {};
    if (typeof pagePath !== 'string' || typeof explainerPath !== 'string' || typeof at !== 'number')
      return null;
    if (now - at <= VIDEO_RESUME_TTL_MS) return record;
    sessionStorage.removeItem(VIDEO_RESUME_KEY);
  } catch {
    // Nothing that can be read is nothing to go on with.
  }
  return null;
}

export function saveVideo(record: SavedVideo | null): void {
  try {
    if (record) sessionStorage.setItem(VIDEO_RESUME_KEY, JSON.stringify(record));
    else sessionStorage.removeItem(VIDEO_RESUME_KEY);
  } catch {
    // It arrives all the same, unless the window is loaded anew.
  }
}
