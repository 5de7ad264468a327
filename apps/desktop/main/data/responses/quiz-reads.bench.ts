// How long a teacher waits whose quizzes very many people have taken: for the report, then for another order, a name and the grade book.
import type { Measure } from '#shared/measure.ts';
import { ASSESSMENT_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DatasetRow, PageDataset } from '#shared/responses/page-forms.ts';
import { json } from '../../local-api/answers.ts';
import type { LocalDatasets } from '../local-datasets.ts';
import { LocalResponses } from './local-responses.ts';

const ATTEMPTS = 50_000;
const PEOPLE = 20_000;
/**
 * Asked before the clock starts unless a measure names its own list, so that what follows is timed
 * on answers already read once.
 */
const OPENED = ['analytics', 'assessment/roster?sort=name'];

/**
 * The first measure passes an empty list and so times the opening itself. The grade book is opened
 * by name beforehand, which leaves just the change of order to be timed.
 */
export const measures: Measure[] = [
  measure('reported', 1500, OPENED, []),
  measure('sorted by scores', 150, ['assessment/roster?sort=scorePct&dir=desc']),
  measure('searched for a name', 150, ['assessment/roster?sort=name&q=person%2077']),
  measure('in a grade book', 150, ['gradebook?sort=average&dir=desc'], [...OPENED, 'gradebook?sort=name']),
];

/**
 * Every run sets up its own responses, and neither that nor the routes in before count towards the
 * time; under is the aim in milliseconds.
 */
function measure(what: string, under: number, routes: string[], before = OPENED): Measure {
  return {
    name: `${ATTEMPTS.toLocaleString('en')} attempts at a quiz ${what}, ms`,
    async run() {
      const ask = served();
      for (const route of before) await ask(route);
      const began = performance.now();
      for (const route of routes) await ask(route);
      return { ours: performance.now() - began, reference: 0, aim: { under } };
    },
  };
}

/**
 * Just these three methods stand in for the datasets, hence the cast. The quiz is built once and
 * handed out again with each request.
 */
function served(): (address: string) => Promise<void> {
  const quiz: PageDataset = { id: 'quiz', name: 'Quiz', contract: ASSESSMENT_ENTRY_CONTRACT, rows: attempts() };
  const datasets = {
    forPage: async () => [quiz],
    entries: async () => [],
    pageText: async () => '',
  } as unknown as LocalDatasets;
  const responses = new LocalResponses(datasets);
  return async (address) => {
    // "analytics" has no question mark, which leaves query undefined and the parameters empty.
    const [rest, query] = address.split('?');
    const request = {
      method: 'GET',
      page: 'Quiz.html',
      name: 'Quiz',
      rest: rest!,
      query: new URLSearchParams(query),
    };
    const answer = await responses.route(request, json);
    // Without this a quick failure would pass for a good time.
    if (answer?.status !== 200) throw new Error(`${address}: ${answer?.status}`);
  };
}

function attempts(): DatasetRow[] {
  return Array.from({ length: ATTEMPTS }, (_, at) => {
    const responses = ['A', 'B', 'C', 'D'].map((key, q) => {
      // Spreads right answers evenly: of ten attempts in a row, six get a given question right.
      // Attempt 0 yields 0, 3, 6 and 9, so its first two answers are right and its score is 2 of
      // 4.
      const isRight = (at * 7 + q * 3) % 10 < 6;
      const answered = { questionId: `q${q}`, question: `Question ${q}`, userAnswers: [isRight ? key : 'E'] };
      const marks = { correct: isRight, score: Number(isRight), maxScore: 1, skills: [`Skill ${q % 2}`] };
      return { ...answered, answerKeys: [key], ...marks };
    });
    const score = responses.filter(({ correct }) => correct).length;
    // 7919 shares no factor with 20,000, so every name comes up once before one repeats: attempt 1
    // is Person 7919, attempt 3 is Person 3757. With 50,000 attempts each person has two or three.
    const about = { attemptId: `a${at}`, revision: 1, userFullName: `Person ${(at * 7919) % PEOPLE}` };
    return {
      id: `r${at}`,
      at: at * 60_000,
      data: { ...about, score, maxScore: 4, scaledScore: score / 4, responses },
    };
  });
}
