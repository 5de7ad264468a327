// Ben's class of the sample data, with two pages that it was given: one that is nearly through, and one that is closed.
import { PUPILS } from '../responses/class-quizzes.ts';
import type { ClassBook, GivenPage } from './class-book.ts';

const PAGE = 'Class 7b/Life on the coast/index.html';
const TITLE = 'Life on the coast';
const DAY = 24 * 60 * 60 * 1000;
const MINUTE = 60_000;

interface Sample {
  code: string;
  title: string;
  daysAgo: number;
  /** Who hasn't answered, by their places in the class. */
  missing: number[];
  /** Of those, who has the page open. */
  looking: number[];
  isClosed?: boolean;
}

/** The answers that go with them are in the quizzes of the page. */
const SAMPLES: Sample[] = [
  { code: 'COAST7', title: TITLE, daysAgo: 2, missing: [3, 9, 14, 17, 20], looking: [14, 17] },
  { code: 'TIDES7', title: TITLE, daysAgo: 9, missing: [9, 20], looking: [], isClosed: true },
];

/** Null for a workspace that begins without any. */
export function sampleClasses(workspaceId: string, now: number): ClassBook | null {
  if (workspaceId !== 'ws-ben') return null;
  const members = PUPILS.map((name, at) => ({ id: `pupil-${at + 1}`, name }));
  return {
    classes: [{ id: 'class-7b', name: 'Class 7b', members }],
    given: SAMPLES.map(({ code, title, daysAgo, missing, looking, isClosed }): GivenPage => {
      const day = now - daysAgo * DAY;
      const times = (is: (at: number) => boolean, later: number) =>
        Object.fromEntries(
          members.flatMap(({ id }, at) => {
            const time = new Date(day + at * MINUTE + later * MINUTE).toISOString();
            return is(at) ? [[id, time]] : [];
          }),
        );
      return {
        id: `given-${code.toLowerCase()}`,
        code,
        classId: 'class-7b',
        rel: PAGE,
        title,
        closedAt: isClosed ? new Date(day + DAY).toISOString() : null,
        opened: times((at) => !missing.includes(at) || looking.includes(at), 0),
        answered: times((at) => !missing.includes(at), 6),
        rows: {},
        tickets: {},
        unnamedAnswers: 0,
      };
    }),
  };
}
