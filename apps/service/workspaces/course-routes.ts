// Courses, as a stand-in: a top folder with pages named "Lesson 1", "Lesson 2" … is one. Its newest lesson is the next,
// until a class day has come. Schedules last as long as the service runs, and no e-mail is sent.
import { pageFromLocalId } from '../../desktop/main/local-api/local-id.ts';
import type { Person } from '../accounts/people.ts';
import { refusal } from '../accounts/refusal.ts';
import { pageIdOf } from './page-id.ts';
import type { Workspace } from './sample-workspaces.ts';

/**
 * The numbers in `days` are compared with `Date.getDay()`, so 0 is Sunday and 6 is Saturday.
 * `time` is hours and minutes with a colon between them. `tz` is only handed back as `timezone`
 * and plays no part in working out the dates.
 */
interface Schedule {
  days: number[];
  time: string;
  tz: string;
}

export function courseRoutes(workspaces: Workspace[]) {
  // By the store's key of the folder. A null means that the schedule was taken away, and reads the
  // same as no entry.
  const schedules = new Map<string, Schedule | null>();

  return async (route: string, request: Request, person: Person): Promise<Response | null> => {
    const [, method, folderId] = /^(GET|PATCH) \/folders\/([^/]+)\/course$/.exec(route) ?? [];
    const rel = folderId && pageFromLocalId(folderId);
    if (!rel) return null;
    // The id yields only a path, so the first of the person's workspaces with lessons at that path
    // answers.
    for (const workspace of workspaces.filter(({ roles }) => roles[person.id])) {
      const lessons = await lessonsIn(workspace, rel);
      if (lessons.length === 0) continue;
      const key = workspace.store.keyOf(rel);
      if (method === 'PATCH') {
        if (workspace.roles[person.id] === 'VIEWER') return refusal(403, 'You can only read here');
        // A body without `schedule` clears the one that was there.
        schedules.set(key, ((await request.json()) as { schedule?: Schedule }).schedule ?? null);
      }
      return Response.json({ folderId, ...courseOf(lessons, schedules.get(key) ?? null) });
    }
    // A folder without lessons is no error when somebody reads it: the answer is null with status
    // 200.
    return method === 'GET' ? Response.json(null) : refusal(404, 'Not Found');
  };
}

type Lessons = Awaited<ReturnType<typeof lessonsIn>>;

async function lessonsIn({ store }: Workspace, rel: string) {
  // A folder that can't be listed counts as one without lessons, so the search goes on in the next
  // workspace.
  const nodes = await store.list(rel).catch(() => []);
  return nodes
    .flatMap(({ name, path = '' }) => {
      // "Lesson 12 Verbs.html" gives the title "Lesson 12 Verbs" and the number 12. Sorting by
      // that number puts lesson 10 after lesson 9, which sorting by name would not.
      const [, title, number] = /^(Lesson (\d+).*)\.html$/.exec(name) ?? [];
      return title ? [{ pageId: pageIdOf(path), title, lessonNumber: Number(number), keyword: 'Lesson' }] : [];
    })
    .sort((a, b) => a.lessonNumber - b.lessonNumber);
}

/** Days and times are this computer's own. */
function courseOf(lessons: Lessons, schedule: Schedule | null): object {
  // There is at least one lesson, because the caller skips workspaces that have none.
  const newest = lessons.at(-1)!;
  const [hour = 0, minute = 0] = schedule?.time.split(':').map(Number) ?? [];
  const now = new Date();
  // Today is split off, so the next class is tomorrow at the earliest. The eighth day is there for
  // a course with one day a week: on a Monday, the next Monday is still found. Days past the end
  // of a month roll over into the next one.
  const [today, ...week] = [0, 1, 2, 3, 4, 5, 6, 7].map(
    (ahead) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + ahead, hour, minute),
  );
  const isClassDay = (day: Date): boolean => schedule?.days.includes(day.getDay()) ?? false;
  // The Swedish locale writes a date as year-month-day, here by the local calendar.
  const taught = { confirmFor: now.toLocaleDateString('sv'), confirmLessonPageId: newest.pageId };
  return {
    ...{ lessons, schedule, timezone: schedule?.tz, nextClassAt: week.find(isClassDay) },
    ...{ nextLessonNumber: newest.lessonNumber + 1, nextLessonKeyword: 'Lesson' },
    ...(isClassDay(today!)
      ? { ...taught, previousLessonPageId: newest.pageId }
      : { nextLessonPageId: newest.pageId }),
  };
}
