// Courses, as a stand-in: a top folder with pages named "Lesson 1", "Lesson 2" … is one. Its newest lesson is the next,
// until a class day has come. Schedules last as long as the service runs, and no e-mail is sent.
import { type Area, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { roleAt } from '../sharing/shared-folders.ts';
import { folderOfId } from '../workspaces/folder-ids.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/**
 * Days are numbered as getDay counts them, from 0 for Sunday to 6 for Saturday.
 */
interface Schedule {
  days: number[];
  time: string;
  tz: string;
}

export function coursesArea({ workspaces }: World): Area {
  // Kept by folder id. A null is a schedule that was taken away and reads the same as none at all.
  const schedules = new Map<string, Schedule | null>();

  // Serves both reading and changing. Somebody without a role gets the same 404 as for a folder
  // that doesn't exist. A change is stored before the answer is built, so the answer shows it
  // already.
  async function course({ request: { method }, person, param, json }: PersonsCall): Promise<unknown> {
    const folderId = param('folder');
    const found = folderOfId(workspaces, folderId);
    const role = found && roleAt(found.workspace, found.workspace.store.keyOf(found.rel), person);
    if (!role) return refusal(404, 'Not Found');
    const lessons = await lessonsIn(found.workspace, found.rel);
    // A folder without lessons is no course: reading gives null, changing is refused.
    if (lessons.length === 0) return method === 'GET' ? null : refusal(404, 'Not Found');
    if (method === 'PATCH') {
      if (role === 'VIEWER') return refusal(403, 'You can only read here');
      const { schedule } = await json();
      // A missing or null schedule skips the check and clears what was set.
      if (schedule && !isSchedule(schedule)) return refusal(400, 'These are no class days');
      schedules.set(folderId, (schedule as Schedule) ?? null);
    }
    return { folderId, ...courseOf(lessons, schedules.get(folderId) ?? null) };
  }

  return {
    routes: {
      'GET /folders/:folder/course': signedIn(course),
      'PATCH /folders/:folder/course': signedIn(course),
    },
  };
}

/** Everybody who opens the course gets it. */
function isSchedule(given: unknown): given is Schedule {
  // Object() turns null or a plain value into an object, so odd input fails the checks below
  // instead of throwing here.
  const { days, time, tz } = Object(given) as Record<string, unknown>;
  const isDay = (day: unknown) => Number.isInteger(day) && Number(day) >= 0 && Number(day) < 7;
  const isTime = typeof time === 'string' && /^\d{1,2}:\d{2}(?::\d{2})?$/.test(time);
  // An empty list of days passes; such a course just has no next class.
  return Array.isArray(days) && days.every(isDay) && isTime && (tz === undefined || typeof tz === 'string');
}

type Lessons = Awaited<ReturnType<typeof lessonsIn>>;

async function lessonsIn({ store }: Workspace, rel: string) {
  // A folder that can't be listed counts as one without lessons.
  const nodes = await store.list(rel).catch(() => []);
  return nodes
    .flatMap(({ name, path = '' }) => {
      // "Lesson 10 Tides.html" gives the title "Lesson 10 Tides" and the number 10. Sorting goes
      // by that number, so 10 comes after 9.
      const [, title, number] = /^(Lesson (\d+).*)\.html$/.exec(name) ?? [];
      return title ? [{ pageId: pageIdOf(path), title, lessonNumber: Number(number), keyword: 'Lesson' }] : [];
    })
    .sort((a, b) => a.lessonNumber - b.lessonNumber);
}

/** Days and times are this computer's own. */
function courseOf(lessons: Lessons, schedule: Schedule | null): object {
  // There has to be at least one lesson, which the caller checks. They come sorted, so the last
  // has the highest number.
  const newest = lessons.at(-1)!;
  // "14:30:00" gives 14 and 30; the seconds are dropped. Without a schedule both are 0.
  const [hour = 0, minute = 0] = schedule?.time.split(':').map(Number) ?? [];
  const now = new Date();
  // Today is set apart and seven more days follow, so a class held only on Mondays finds, on a
  // Monday, the one a week ahead. Date carries days past the end of the month into the next.
  const [today, ...week] = [0, 1, 2, 3, 4, 5, 6, 7].map(
    (ahead) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + ahead, hour, minute),
  );
  const isClassDay = (day: Date): boolean => schedule?.days.includes(day.getDay()) ?? false;
  // The Swedish locale writes the local date as year-month-day. On a class day, whatever the hour,
  // the newest lesson is up for confirmation as the previous one; on other days it is the next.
  const taught = { confirmFor: now.toLocaleDateString('sv'), confirmLessonPageId: newest.pageId };
  return {
    lessons,
    schedule,
    timezone: schedule?.tz,
    nextClassAt: week.find(isClassDay),
    nextLessonNumber: newest.lessonNumber + 1,
    nextLessonKeyword: 'Lesson',
    ...(isClassDay(today!)
      ? { ...taught, previousLessonPageId: newest.pageId }
      : { nextLessonPageId: newest.pageId }),
  };
}
