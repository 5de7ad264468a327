// A folder that holds a course, as the service keeps it: its lessons, which one comes next, and when the class meets.
import { createLogger } from '../../core/log/logger.ts';
import { apiFetch } from '../../core/service/api-client.ts';

export interface Lesson {
  pageId: string;
  title: string;
  lessonNumber?: number | null;
  /** The word that names a lesson in the course's language. */
  keyword?: string | null;
}

export interface ClassSchedule {
  /** Sunday is 0. */
  days: number[];
  /** "18:30" */
  time: string;
  tz: string;
  remindAt: string;
}

export interface CourseArtifact {
  folderId: string;
  lessons: Lesson[];
  /** The date (YYYY-MM-DD) of a class whose lesson the person is asked to confirm. */
  confirmFor?: string | null;
  confirmLessonPageId?: string | null;
  nextLessonPageId?: string | null;
  nextLessonNumber: number;
  nextLessonKeyword: string;
  previousLessonPageId?: string | null;
  nextClassAt?: string | null;
  timezone?: string | null;
  /** Without one, no reminders are sent. */
  schedule?: ClassSchedule | null;
}

export type CourseChange = Pick<CourseArtifact, 'schedule'>;

export type CourseRowState =
  { kind: 'confirm'; lesson: Lesson; classDate: string } | { kind: 'exists'; lesson: Lesson } | MissingLesson;

export interface MissingLesson {
  kind: 'missing';
  number: number;
  keyword: string;
  previous: Lesson | null;
}

export function courseRowState(
  artifact: CourseArtifact | null,
  { confirmSeen }: { confirmSeen: boolean },
): CourseRowState | null {
  if (!artifact) return null;
  const lessonOf = (id?: string | null) => artifact.lessons.find(({ pageId }) => pageId === id) ?? null;
  const used = lessonOf(artifact.confirmLessonPageId);
  if (artifact.confirmFor && used && !confirmSeen)
    return { kind: 'confirm', lesson: used, classDate: artifact.confirmFor };
  const next = lessonOf(artifact.nextLessonPageId);
  if (next) return { kind: 'exists', lesson: next };
  const previous = lessonOf(artifact.previousLessonPageId);
  return { kind: 'missing', number: artifact.nextLessonNumber, keyword: artifact.nextLessonKeyword, previous };
}

/** A series has begun, and nobody has said when its class meets. */
export function shouldAskSchedule({ schedule, lessons }: CourseArtifact): boolean {
  return !schedule && lessons.length > 1;
}

/** Null for a folder that is no course, and when it can't be read. */
export async function fetchCourse(folderId: string, signal: AbortSignal): Promise<CourseArtifact | null> {
  try {
    return await apiFetch<CourseArtifact | null>('GET', routeOf(folderId), undefined, { signal, silent: true });
  } catch (error) {
    if (!signal.aborted) log.warn('[course] read failed', shapeOf(folderId, error));
    return null;
  }
}

/** The course as it is afterwards; null when the change failed. */
export async function patchCourse(folderId: string, change: CourseChange): Promise<CourseArtifact | null> {
  try {
    return await apiFetch<CourseArtifact | null>('PATCH', routeOf(folderId), change, { silent: true });
  } catch (error) {
    log.warn('[course] write failed', { ...shapeOf(folderId, error), keys: Object.keys(change).join(',') });
    return null;
  }
}

const log = createLogger('course');

function routeOf(folderId: string): string {
  return `/folders/${encodeURIComponent(folderId)}/course`;
}

function shapeOf(folderId: string, error: unknown): { folder: string; error: string } {
  return {
    folder: folderId.slice(0, 8),
    error: String(error instanceof Error ? error.message : error).slice(0, 120),
  };
}
