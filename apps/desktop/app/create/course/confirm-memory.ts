// The question about a class stays for the whole visit in which it first showed, and doesn't come back in a later one.
// A folder's record is the class date, "|" and that visit.

/** One for each load of the app. */
const THIS_VISIT = Date.now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0');

export function wasSeenBefore(folderId: string, classDate: string): boolean {
  const [date, visit] = recordOf(folderId).split('|');
  return date === classDate && visit !== THIS_VISIT;
}

export function markShown(folderId: string, classDate: string): void {
  if (recordOf(folderId).startsWith(`${classDate}|`)) return;
  try {
    localStorage.setItem(RECORD + folderId, `${classDate}|${THIS_VISIT}`);
  } catch {
    // Then it is asked again next time.
  }
}

const RECORD = 'lx.course.confirm.';

function recordOf(folderId: string): string {
  try {
    return localStorage.getItem(RECORD + folderId) ?? '';
  } catch {
    return '';
  }
}
