/*
 * Runs the answers' routes from end to end over real datasets in a temporary folder, and checks
 * what a window would be told or given as a file. Before each test a new store, its datasets and
 * the service are made on that folder. A test stores answers through `dataset`, asks through `ask`
 * or `told`, and compares what comes back. The tests share the variable `now`, which the store's
 * clock reads, so it must be set before each write whose time matters. The service has a clock of
 * its own, which stands at 20 March.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { ASSESSMENT_ENTRY_CONTRACT, GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import { NoWindow } from '../../../platform/host.ts';
import { readCall } from '../../local-api/api-call.ts';
import type { ServiceRoute } from '../../local-api/local-api.ts';
import { localIdOf } from '../../local-api/local-id.ts';
import { LocalStore } from '../../workspace/local-store.ts';
import { LocalDatasets } from '../local-datasets.ts';
import { MOST_QUESTIONS } from './asked-questions.ts';
import { localPages, type ResponsesServiceOptions, responsesService } from './responses-service.ts';

/**
 * The colon is taken out, so the path is "School/Q3 report final!.html". The folder, the space and
 * the "!" matter below: they show up in the folder names and in the names of exported files.
 */
const PAGE = 'School/Q3 report: final!.html'.replace(':', '');
/**
 * Date counts months from zero, so 2 is March. The time is local, and noon unless an hour is
 * given.
 */
const at = (day: number, hour = 12) => new Date(2026, 2, day, hour).getTime();

let folder: string;
let now: number;
let datasets: LocalDatasets;
let placeOf: ResponsesServiceOptions['placeOf'];
let route: ServiceRoute;
let log: string[];
let printed: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'lx-responses-'));
  // The clock is a function over the variable, so a later `now = at(9)` also holds for this store.
  const store = new LocalStore(folder, { moveToTrash: async () => {}, now: () => now });
  datasets = new LocalDatasets(store);
  placeOf = localPages(store);
  log = [];
  // This clock stands still, whatever `now` is set to. It decides what counts as today or this
  // week, and the date that is printed on a PDF.
  route = responsesService({
    datasets,
    placeOf,
    log: (line) => log.push(line),
    now: () => at(20),
    // The HTML is kept in `printed`, where tests look into it; the bytes that come back are a mere
    // stub.
    async pdf(html) {
      printed = html;
      return new TextEncoder().encode('%PDF');
    },
  });
});
afterEach(() => rm(folder, { recursive: true, force: true }));

/**
 * Null stays null, which is how a test sees that the service has left a request to others. The
 * body is parsed on demand, since a CSV file is no JSON. `through` sends the request to another
 * service than the one from `beforeEach`.
 */
async function ask(path: string, method = 'GET', through = route) {
  const url = new URL(`http://local/api/v1/pages/${localIdOf(PAGE)}/responses${path}`);
  const answer = await through(readCall({ method, url }));
  return answer && { ...answer, json: () => JSON.parse(String(answer.body)) };
}

// biome-ignore lint/suspicious/noExplicitAny: as a window reads it
const told = async (path: string): Promise<any> => (await ask(path))!.json();

/** Answers at these days of March; what is repeated keeps its time. */
async function dataset(
  name: string,
  contract: string,
  answers: [day: number, data: object][],
  fields: string[] = [],
) {
  // The dataset is made on 1 March, before any of its answers.
  now = at(1);
  const declared = fields.map((field) => ({ name: field }));
  const id = await datasets.createDataset({ name, page: PAGE, contract, fields: declared });
  const { writeKey } = await datasets.mintWriteKey(id);
  for (const [day, data] of answers) {
    // Set before each answer is added, since the store takes the time from here. The answers go in
    // one by one, so that each gets its own day.
    now = at(day);
    await datasets.addAnswer(writeKey, data);
  }
  return id;
}

/**
 * What is sent under one `entryId` belongs together, and `revision` tells which part came later.
 */
const entry = (entryId: string, revision: number, responses: object) => ({ entryId, revision, responses });

describe('a form', () => {
  // Four sendings, but three answers: "e1" comes twice, and its second revision holds just the
  // day. The last one has no entry id at all. "age" is sent but not declared, so it has to be
  // found in the answers.
  const signUp = () =>
    dataset(
      'Sign up',
      GENERIC_ENTRY_CONTRACT,
      [
        [3, entry('e1', 1, { name: 'Ada', day: 'Monday' })],
        [4, entry('e2', 1, { name: 'Ben', day: 'Friday', age: '9' })],
        [5, entry('e1', 2, { day: 'Sunday' })],
        [19, { responses: { name: '=1+1', day: 'Friday', age: '10' } }],
      ],
      ['name', 'day'],
    );

  test('lists what was saved of an entry as one answer, in the order and the part that is asked for', async () => {
    await signUp();
    const { submissions, total, hasMore } = await told('');
    // The latest comes first. "e1" has its name from the revision of the 3rd and its day from that
    // of the 5th, and stands at the later time, ahead of the answer of the 4th.
    expect(submissions.map(({ data }: { data: object }) => data)).toMatchObject([
      { name: '=1+1', day: 'Friday' },
      { name: 'Ada', day: 'Sunday' },
      { name: 'Ben' },
    ]);
    expect([total, hasMore]).toEqual([3, false]);

    // Gives the names in their order and then the total, so "Ben Ada 3" means two that are listed
    // out of three.
    const names = async (query: string) => {
      const list = await told(`?${query}`);
      return [...list.submissions.map(({ data }: { data: { name: string } }) => data.name), list.total].join(
        ' ',
      );
    };
    const filter = (...conditions: object[]) => `filter=${encodeURIComponent(JSON.stringify({ conditions }))}`;
    // The total counts what was found before the limit cuts it.
    expect(await names('sortDir=asc&limit=2')).toBe('Ben Ada 3');
    // Behind the end the list is empty, and the total still stands.
    expect(await names('offset=9')).toBe('3');
    // The last day is included as a whole: the answer of the 4th at noon is found with the same
    // day at both ends.
    expect(await names('from=2026-03-04&to=2026-03-04')).toBe('Ben 1');
    // An instant is taken to the hour: from 13:00 on the 5th, the answer of that day's noon is
    // left out.
    expect(await names(`from=${new Date(at(5, 13)).toISOString()}`)).toBe('=1+1 1');
    // Both are strings, but compared as numbers: 10 is more than 9, while as text "10" would come
    // before "9". The answer with exactly 9 is left out.
    expect(await names(filter({ field: 'age', op: 'gt', value: '9' }))).toBe('=1+1 1');
    // A filter that can't be parsed counts as none, so all three are listed.
    expect(await names(`filter={"conditions":[null`)).toBe('=1+1 Ada Ben 3');
    expect(await names('datasetId=lds_other')).toBe('0');
    // The groups are counted over all three answers, though the limit lets one through.
    expect(await told('?groupBy=day&limit=1')).toMatchObject({
      submissions: [{ data: { name: '=1+1' } }],
      groups: { Friday: 2, Sunday: 1 },
      hasMore: true,
    });
  });

  test('heads the answers to a question that is gone from the page with its last words', async () => {
    const question = (name: string, words: string) =>
      `<div data-lx-field-id="${name}"><p>${words}</p><input name="${name}"></div>`;
    // A second store on the same folder, since the one from `beforeEach` can't be reached here.
    const store = new LocalStore(folder, { moveToTrash: async () => {}, now: () => now });
    // The second name tells nothing of its question, whose words are in another script. The
    // heading can come from nowhere but the page's markup.
    const [main, sweet] = [question('main', 'Main course'), question('field_a1b2c', 'Десерт')];
    const id = await dataset('Orders', GENERIC_ENTRY_CONTRACT, [], ['main', 'field_a1b2c']);
    const headings = async () => (await told('/schema')).fields.map(({ label }: { label: string }) => label);
    await store.write(PAGE, `<form>${main}${sweet}</form>`);
    const { writeKey } = await datasets.mintWriteKey(id);
    // Both fields need an answer: a gone field that nobody has answered is not looked for in
    // earlier states of the page.
    await datasets.addAnswer(writeKey, { responses: { main: 'Soup', field_a1b2c: 'Cake' } });
    expect(await headings()).toEqual(['Main course', 'Десерт']);
    now = at(9);
    await store.write(PAGE, `<form>${main}</form>`);
    // The page no longer has the second field, so its words come from the state that was written
    // first.
    expect(await headings()).toEqual(['Main course', 'Десерт']);
  });

  test('tells when answers came and what was answered', async () => {
    await signUp();
    const { submissions, fields, completionRate, assessment } = await told('/analytics');
    // Seen from 20 March, the answer of the 19th falls in this week but not on this day. The
    // revised entry counts once, on the 5th, and not on the 3rd as well.
    expect(submissions).toEqual({
      total: 3,
      today: 0,
      thisWeek: 1,
      daily: ['2026-03-04', '2026-03-05', '2026-03-19'].map((date) => ({ date, count: 1 })),
    });
    // Declared fields come first, then what was merely found in the answers.
    expect(fields.map(({ name }: { name: string }) => name)).toEqual(['name', 'day', 'age']);
    // Two of three answers are 66.7 percent, told as 67.
    expect(fields[1].distribution[0]).toEqual({ value: 'Friday', count: 2, percent: 67 });
    // The ages were sent as the strings "9" and "10"; their average is 19 / 2 = 9.5.
    expect(fields[2]).toMatchObject({ answered: 2, min: 9, max: 10, avg: 9.5 });
    // "age" is none of the form's fields.
    expect([completionRate, assessment]).toEqual([100, undefined]);
  });

  test('is exported with every column that any answer has, and nothing in it is run', async () => {
    await signUp();
    const { headers, body } = (await ask('/export/csv'))!;
    // The "!" of the page's name is left out of the file's name here.
    expect(headers['Content-Disposition']).toBe('attachment; filename="Q3 report final responses.csv"');
    // One character stands ahead of the header and is cut off, so that the first column compares
    // as "Submitted".
    const [first, ...lines] = String(body).slice(1).split('\r\n');
    expect(first).toBe('Submitted,Name,Day,Age');
    // The time is cut off up to the first comma. An apostrophe goes before "=1+1", so that a
    // spreadsheet shows it as text and doesn't calculate it. An answer without an age still has
    // its empty cell at the end.
    expect(lines.map((line) => line.replace(/^[^,]*,/, ''))).toEqual([
      "'=1+1,Friday,10",
      'Ada,Sunday,',
      'Ben,Friday,9',
    ]);
  });
});

describe('quizzes', () => {
  // Without `correct` the key is left out altogether, which makes it an answer that nobody has
  // marked yet.
  const question = (questionId: string, chosen: string, correct?: boolean) => ({
    questionId,
    question: `Question ${questionId}`,
    userAnswers: [chosen],
    skills: ['Maps'],
    ...(correct !== undefined && { correct }),
  });
  // The id is made of the name and the score, so attempts that differ in either are separate ones
  // and no revisions of each other. A scaled score of 0.9 becomes 9 of 10 points.
  const attempt = (userFullName: string, scaledScore: number, ...responses: object[]) => ({
    attemptId: `${userFullName}-${scaledScore}`,
    userFullName,
    revision: 1,
    score: scaledScore * 10,
    maxScore: 10,
    scaledScore,
    responses,
    startedAtUtc: '2026-03-04T10:00:00Z',
    submittedAtUtc: '2026-03-04T10:01:01.500Z',
  });
  // The datasets are made one after the other, since each moves the shared clock. "ada " with its
  // space is the same person as "Ada", while Ben has an attempt at both quizzes. His answer at
  // Rivers has no verdict, so it waits for a review.
  const two = async () => [
    await dataset('Coasts', ASSESSMENT_ENTRY_CONTRACT, [
      [3, attempt('Ada', 0.5, question('q1', 'B', false))],
      [4, attempt('ada ', 0.9, question('q1', 'A', true))],
      [5, attempt('Ben', 0.6, question('q1', 'B', false))],
    ]),
    await dataset('Rivers', ASSESSMENT_ENTRY_CONTRACT, [[6, attempt('Ben', 0.3, question('q1', 'Because.'))]]),
  ];

  test('have a grade book of latest attempts, in which a missing one is no zero', async () => {
    const [coasts, rivers] = (await two()) as [string, string];
    // Sorted by the id of a column: 90 at Coasts comes before 60.
    const book = await told(`/gradebook?sort=${coasts}&dir=desc`);
    expect(book.columns).toEqual([
      { id: coasts, label: 'Coasts', group: null },
      { id: rivers, label: 'Rivers', group: null },
    ]);
    // The name is that of the latest attempt. The first average is 90 over the one quiz taken;
    // with the missing one as zero it would be 45. Ben's unmarked attempt doesn't lower his 60
    // either, and isn't missing, since he did hand it in.
    expect(book.students).toMatchObject([
      { name: 'ada', cells: { [coasts]: { scorePct: 90 } }, averagePct: 90, missing: 1 },
      {
        name: 'Ben',
        averagePct: 60,
        missing: 0,
        cells: { [coasts]: { scorePct: 60 }, [rivers]: { scorePct: null, needsReview: true } },
      },
    ]);
    expect(book.needsReviewTotal).toBe(1);
    expect((await told('/gradebook?needsReview=true&q=b')).students).toHaveLength(1);
    const best = encodeURIComponent(
      JSON.stringify({ conditions: [{ field: 'average', op: 'gt', value: '80' }] }),
    );
    // A list of columns that names none shows none, whereas leaving `cols` out shows them all.
    expect((await told('/gradebook?cols=,')).columns).toEqual([]);
    // The filter looks at the average over all quizzes, also where other columns are shown. 90
    // passes and 60 doesn't.
    expect(await told(`/gradebook?filter=${best}&cols=${rivers}`)).toMatchObject({
      total: 1,
      students: [{ name: 'ada' }],
      columns: [{ id: rivers }],
    });
  });

  test('can be read and exported whatever somebody sends as questions', async () => {
    const store = new LocalStore(folder, { moveToTrash: async () => {}, now: () => now });
    // The page has a field "coast" and none of the made-up ids.
    await store.write(PAGE, '<form><input name="coast"></form>');
    const answered = (ids: string[]) =>
      ids.map((questionId) => ({ questionId, userAnswers: ['x'], correct: true }));
    const invented = Array.from({ length: 4000 }, (_, at) => `f${at}`);
    // Takes the place of the outer `attempt` in this test; these carry neither a name nor a score.
    const attempt = (attemptId: string, ids: string[]) => ({
      attemptId,
      revision: 1,
      responses: answered(ids),
    });
    // Five attempts with the same 4000 questions, so that each made-up question is answered five
    // times and "coast" just once.
    const sent = [0, 1, 2, 3, 4].map((at): [number, object] => [4, attempt(`s${at}`, invented)]);
    await dataset('Coasts', ASSESSMENT_ENTRY_CONTRACT, [[3, attempt('a', ['coast'])], ...sent]);
    const { questions } = (await told('/analytics')).assessment;
    expect(questions).toHaveLength(MOST_QUESTIONS);
    // The list is cut to its limit, and the question that the page really has must still be in it,
    // though it was answered least.
    expect(questions).toContainEqual(expect.objectContaining({ questionId: 'coast', timesAnswered: 1 }));
    expect(await ask('/export-section/question-level/xlsx')).toMatchObject({ status: 200 });
    expect(await ask('/export/xlsx')).toMatchObject({ status: 200 });
  });

  test('keep a student’s mark when somebody else types their name', async () => {
    const [coasts, rivers] = (await two()) as [string, string];
    const keys = await Promise.all([coasts, rivers].map((id) => datasets.mintWriteKey(id)));
    // Without `from` an answer comes with nothing but the name that was typed.
    const send = (day: number, quiz: number, data: object, from = {}) => {
      now = at(day);
      return datasets.addAnswer(keys[quiz]!.writeKey, data, from);
    };
    // The name comes from the roster, and the attempt itself has none. This makes the student a
    // verified person at the first quiz.
    await send(7, 0, attempt('', 1), { displayName: 'Tom Falk', identityMethod: 'ROSTER' });
    // A day later and with the same name, but merely typed: as the latest attempt it would turn
    // 100 into 0 if it counted.
    await send(8, 0, attempt('tom falk', 0));
    // At home, without the class's address.
    await send(9, 1, attempt('tom falk', 0.4));
    // The two spaces make no other person. At this quiz there is no verified attempt, so typed
    // names count and the later 0.7 replaces 0.4.
    await send(10, 1, attempt('tom  falk', 0.7));
    expect((await told('/gradebook?q=tom')).students).toMatchObject([
      { name: 'Tom Falk', cells: { [coasts]: { scorePct: 100 }, [rivers]: { scorePct: 70 } } },
    ]);
  });

  test('that nobody has answered are in the grade book for as long as they are in the page', async () => {
    const store = new LocalStore(folder, { moveToTrash: async () => {} });
    const coasts = await dataset('Coasts', ASSESSMENT_ENTRY_CONTRACT, [[3, attempt('Ada', 0.5)]]);
    const rivers = await dataset('Rivers', ASSESSMENT_ENTRY_CONTRACT, []);
    const { writeKey } = await datasets.mintWriteKey(rivers);
    const book = async () => {
      const { columns, students } = await told('/gradebook');
      return [columns.map(({ id }: { id: string }) => id), students[0].missing];
    };
    // The write key in the markup is what ties the unanswered quiz to the page.
    await store.write(PAGE, `<script>${writeKey}</script>`);
    expect(await book()).toEqual([[coasts, rivers], 1]);
    await store.write(PAGE, '<p>a</p>');
    // The key of Coasts isn't in the page either, but its column stays because it has an answer.
    // Without Rivers, nothing is missing any more.
    expect(await book()).toEqual([[coasts], 0]);
  });

  test('have a roster, people and a report, each question with its own quiz', async () => {
    const [coasts] = await two();
    const roster = await told('/assessment/roster?sort=scorePct&dir=desc');
    expect(roster).toMatchObject({ total: 4, needsReviewTotal: 1 });
    // The roster has a line for each attempt, not for each person. The unmarked one comes last,
    // although the order is from high to low.
    expect(roster.rows.map((row: { scorePct: number }) => row.scorePct)).toEqual([90, 60, 50, null]);
    expect(roster.rows[0]).toMatchObject({ assessmentName: 'Coasts', folderName: 'School', passed: true });
    // The key is made of the name without its case and outer spaces, so both ways of typing it are
    // found.
    expect((await told('/assessment/roster?person=name:ada')).total).toBe(2);
    expect((await told('/assessment/people')).people).toEqual([
      { key: 'name:ada', name: 'ada', attempts: 2 },
      { key: 'name:ben', name: 'Ben', attempts: 2 },
    ]);
    const { overview, questions, skills } = (await told('/analytics')).assessment;
    // Four attempts came in, but the figures rest on the three with a mark: (50 + 90 + 60) / 3 =
    // 66.7, the median is 60, and one of three has passed, which is 33 percent.
    expect(overview).toMatchObject({
      responses: 4,
      avgScorePct: 66.7,
      medianScorePct: 60,
      passRate: 33,
      passedCount: 1,
      avgPoints: 6.7,
      maxPoints: 10,
      topScorer: { name: 'ada', scorePct: 90 },
    });
    expect(overview.scoreDistribution.at(-1)).toEqual({ band: '90-100', count: 1 });
    // Both quizzes call their question "q1", yet they are reported apart. At Coasts one of three
    // was right, and "B" was the wrong answer both other times.
    expect(questions).toMatchObject([
      { datasetId: coasts, timesAnswered: 3, pctCorrect: 33, topMisconception: 'B' },
      { timesAnswered: 1, pctCorrect: 0 },
    ]);
    // One right out of three marked answers is 33 percent; with the unmarked one counted as wrong
    // it would be 25.
    expect(skills).toMatchObject([{ skill: 'Maps', questions: 2, pctCorrect: 33, band: 'needs-work' }]);
  });

  test('stand beside a form whose answers can be listed alone', async () => {
    await two();
    await dataset('Sign up', GENERIC_ENTRY_CONTRACT, [[7, entry('e', 1, { day: 'Monday' })]]);
    expect((await told('')).total).toBe(5);
    expect((await told('?genericOnly=true')).submissions).toMatchObject([{ data: { day: 'Monday' } }]);
    expect((await told('/schema?genericOnly=true')).fields[0]).toMatchObject({ name: 'day' });
    // The list of forms takes no notice of the dataset and the days in the query: all three are
    // told, with all their answers.
    const { forms, ...page } = await told('/forms?includeSchema=true&datasetId=none&from=2027-01-01');
    expect(forms.map(({ count }: { count: number }) => count).toSorted()).toEqual([1, 1, 3]);
    expect(page).toMatchObject({ multiForm: true, gradebookEnabled: true, effectiveRole: 'OWNER' });
  });

  test('are exported with what was answered to each question', async () => {
    const [coasts] = await two();
    const [head, ...lines] = String((await ask(`/export/csv?datasetId=${coasts}`))!.body).split('\r\n');
    expect([head, lines.length]).toEqual([expect.stringContaining('Question q1'), 3]);
    // "B" must fill a whole cell, between commas or at an end of the line, so that a letter within
    // a word doesn't count.
    expect(lines.filter((line) => /(?:^|,)B(?:,|$)/.test(line))).toHaveLength(2);
  });

  test('show what was written in a field that somebody has added, also when that is gone', async () => {
    const store = new LocalStore(folder, { moveToTrash: async () => {} });
    const field =
      '<div data-lx-field-id="your_answer"><p>What was hard?</p><textarea name="your_answer"></textarea></div>';
    // The same field under another name, asking "What comes next?".
    const other = field.replaceAll('your_answer', 'your_wish').replace('was hard', 'comes next');
    const quiz = (more: string) => `<form data-lx-quiz="coasts">${more}</form>`;
    await store.write(PAGE, quiz(other + field));
    // What was written in the added field stands beside `responses`, not in it. "colour" is sent
    // the same way but belongs to no field, and must not show up.
    const id = await dataset('Coasts', ASSESSMENT_ENTRY_CONTRACT, [
      [3, { ...attempt('Ada', 0.5, question('q1', 'B', false)), your_answer: 'The tides', colour: 'x' }],
    ]);
    const shown = async () => {
      const { fields } = await told('/schema');
      return fields
        .filter(({ hidden }: { hidden: boolean }) => !hidden)
        .map(({ label }: { label: string }) => label);
    };
    // "What comes next?" is in the page as well, but isn't shown as long as nobody has answered
    // it.
    expect((await shown()).slice(-2)).toEqual(['Submitted at utc', 'What was hard?']);
    const [head, line] = String((await ask('/export/csv'))!.body).split('\r\n');
    expect([head, line]).toEqual([
      expect.stringContaining('What was hard?'),
      expect.stringContaining('The tides'),
    ]);
    await store.write(PAGE, quiz(''));
    expect((await shown()).at(-1)).toBe('What was hard?');
    // The first answer to the other field comes when the page no longer has it. The page's text is
    // the same as at the last request, so the labels must be read anew because of the answer
    // alone.
    const { writeKey } = await datasets.mintWriteKey(id);
    await datasets.addAnswer(writeKey, { ...attempt('Ben', 0.5), your_wish: 'Maps' });
    expect((await shown()).slice(-2).toSorted()).toEqual(['What comes next?', 'What was hard?']);
  });

  test('have sections that are exported whole', async () => {
    await two();
    // The limit is that of the screen; the file has all four attempts, as the four cells with the
    // folder show.
    const pdf = (await ask('/export-section/question-level/pdf?limit=1&sort=name'))!;
    // The dash can't stand in the plain file name, where "_" takes its place; the encoded name
    // beside it keeps it.
    expect(pdf.headers['Content-Disposition']).toBe(
      'attachment; filename="Q3 report final! _ Question level.pdf"; filename*=UTF-8\'\'Q3%20report%20final!%20%E2%80%94%20Question%20level.pdf',
    );
    expect(printed).toContain('<p class="subtitle">Mar 20, 2026</p>');
    expect(printed.match(/<td>School<\/td>/g)).toHaveLength(4);
    const best = encodeURIComponent(JSON.stringify({ conditions: [{ field: 'score', op: 'gt', value: '8' }] }));
    // Of 5, 9, 6 and 3 points just the 9 is above 8, so one response is left in the figures.
    await ask(`/export-section/overview/pdf?filter=${best}`);
    expect(printed).toMatch(/<td>Responses<\/td>\s*<td[^>]*>1<\/td>/);
    // The word has the shape of a section's name, and every plain object inherits a property of
    // that name, so a careless lookup would find something.
    expect(await ask('/export-section/constructor/pdf')).toMatchObject({
      status: 400,
      body: '{"error":"Unknown section"}',
    });
    // A printer that has no window and no printer at all come to the same answer.
    const noPrinter = responsesService({ datasets, placeOf, pdf: () => Promise.reject(new NoWindow()) });
    for (const through of [noPrinter, responsesService({ datasets, placeOf })]) {
      expect(await ask('/export-section/overview/pdf', 'GET', through)).toMatchObject({ status: 503 });
    }
  });
});

test('a page without forms has nothing to tell; other requests are left to others, and failures are told', async () => {
  expect(await told('')).toEqual({ submissions: [], total: 0, hasMore: false });
  expect(await told('/analytics')).toEqual({
    submissions: { total: 0, today: 0, thisWeek: 0, daily: [] },
    fields: [],
    completionRate: null,
  });
  expect(await told('/scope-info')).toEqual({ name: 'Q3 report final!', type: 'page' });
  // Another method, an unfinished path and a section in capitals: null each time, and not an
  // error.
  expect([await ask('', 'POST'), await ask('/export'), await ask('/export-section/Skills/pdf')]).toEqual([
    null,
    null,
    null,
  ]);
  const failing = responsesService({
    placeOf,
    datasets,
    log: (line) => log.push(line),
    pdf: () => Promise.reject(new TypeError('x'.repeat(200))),
  });
  // The caller gets a fixed word, while the log gets the error's name and the first 160 of its 200
  // characters.
  expect(await ask('/export-section/overview/pdf', 'GET', failing)).toMatchObject({
    status: 500,
    body: '{"error":"responses_failed"}',
  });
  expect(log).toEqual([`[local-responses] export-section/overview/pdf failed TypeError: ${'x'.repeat(160)}`]);
});

test('answers that are meant to break their table are refused, or shown like any other', async () => {
  const id = await dataset('Sign up', GENERIC_ENTRY_CONTRACT, [
    [3, entry('e1', 1, { age: '9', name: { toString: 1 } })],
    [4, entry('e2', 1, { age: [{ valueOf: 1 }], name: '__proto__' })],
    [5, entry('e3', 1, { age: { toString: 1 }, name: [['x']] })],
  ]);
  const { writeKey } = await datasets.mintWriteKey(id);
  // Arrays nested 2000 deep are refused when they are sent, before anything that walks through
  // answers meets them.
  const deep = JSON.parse('['.repeat(2000) + ']'.repeat(2000));
  await expect(datasets.addAnswer(writeKey, { responses: { deep } })).rejects.toThrow('answer_too_deep');
  const filter = (field: string, op: string) =>
    `filter=${encodeURIComponent(JSON.stringify({ conditions: [{ field, op, value: '1' }] }))}`;
  for (const rest of ['?sortBy=name', '?sortBy=age&sortDir=asc', '?groupBy=name', '/analytics', '/schema'])
    expect((await ask(rest))!.status, rest).toBe(200);
  // Just the "9" can be compared as a number; the list and the object fail the condition without
  // an error.
  expect((await told(`?${filter('age', 'gt')}`)).total).toBe(1);
  expect((await told(`?${filter('name', 'neq')}`)).total).toBe(3);
  expect((await ask('/export/csv'))!.status).toBe(200);
});
