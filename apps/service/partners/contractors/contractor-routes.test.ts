// The contractors' routes, asked over the service as its people: what they may see and do, and when.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DuckDBInstance } from '@duckdb/node-api';
import { beforeAll, expect, test } from 'vitest';
import type {
  ContractorApplicationRequest,
  ContractorMe,
  ContractorTask,
  Job,
} from '#shared/service/partners/contractors.ts';
import type { StoredFile } from '#shared/service/partners/stored-files.ts';
import type { Money } from '#shared/service/partners/sums.ts';
import { cookieOf } from '../../test-cookies.ts';
import { testService } from '../../test-service.ts';
import type { KeptApplication } from './contractor-records.ts';

/**
 * Asks the contractors' routes over HTTP, from one service that all tests here share, with each
 * person signed in by a cookie of their own. Requests go through `ask`; what came of them is read
 * from later answers or, through `kept`, from the JSON files that the service writes. What one
 * test changes stays changed for those after it, so a new test has to reckon with the records as
 * the earlier ones left them.
 */
const cookies: Record<string, string> = {};
const mails: string[] = [];
/**
 * Address and text are joined into one string, so that a single pattern can check who was written
 * to and how the mail begins.
 */
const sendMail = (to: string, text: string) => mails.push(`${to}: ${text}`);
const service = testService({ sendMail });
const { folder } = service;

beforeAll(async () => {
  for (const person of ['ada', 'ben', 'chiara', 'dana', 'emil']) {
    cookies[person] = await cookieOf(service.origin, person);
  }
});

/**
 * `route` is written like the keys of the route table, method and path with a blank between them.
 * A path that begins with `/../` leads out of the contractors' area, because `fetch` resolves the
 * dots: `/contractor/../sys-admin/x` is asked for as `/sys-admin/x`. Somebody without a cookie
 * sends an empty one.
 */
const ask = (person: string, route: string, body?: object): Promise<Response> => {
  const [method, path] = route.split(' ');
  const headers = { cookie: cookies[person] ?? '', 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1/contractor${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
};
const meOf = async (person: string) => (await (await ask(person, 'GET /me')).json()) as ContractorMe;
const tasksOf = async (person: string) =>
  ((await (await ask(person, 'GET /tasks')).json()) as { tasks: ContractorTask[] }).tasks;
/**
 * Asks the service anew each time, so it shows the task after the latest step. It looks among
 * Ben's tasks alone.
 */
const taskNow = async (id: string) => (await tasksOf('ben')).find((task) => task.id === id)!;
/**
 * Reads from disk, which also shows what the answers leave out, such as `owner` and
 * `idDocumentKey`.
 */
const kept = <Item>(name: string): Item[] =>
  JSON.parse(readFileSync(join(folder, 'partners', `${name}.json`), 'utf8'));
/**
 * The content is just the eight bytes with which a PNG begins. They have to be written as latin1:
 * in UTF-8 `\x89` would become two bytes and the picture would no longer be known as one.
 */
const sendPicture = async (person: string, kind = 'id') => {
  const dataBase64 = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1').toString('base64');
  const file = { fileName: 'card.png', contentType: 'image/png', dataBase64, kind };
  return (await (await ask(person, 'POST /upload', file)).json()) as StoredFile;
};

/**
 * Complete but for the ID, which has to be uploaded first. It holds the fields of a profile too,
 * so the tests also send it to `PATCH /me`.
 */
const APPLICATION: Omit<ContractorApplicationRequest, 'idDocumentKey'> = {
  type: 'INDIVIDUAL',
  orgName: '',
  country: 'IT',
  address: 'Via Roma 1',
  contactEmail: 'chiara@lumivex.test',
  contactPhone: '+39 02 1234',
  taxId: 'RSSCHR90A41F205X',
  portfolioUrls: ['https://a.test/', 'https://b.test/'],
  occupation: 'Florist',
  payoutInfo: { accountName: 'Chiara Rossi', accountEmail: '', accountPhone: '', note: '' },
  agreedToTerms: true,
  declarationAgreed: true,
  signatureName: 'Chiara Rossi',
};

test('an application has all that is needed, with papers of one’s own, and is sent once', async () => {
  const own = await sendPicture('chiara');
  const others = await sendPicture('ben');
  // `more` is spread last and so overrides what is valid. A field that it sets to undefined is
  // dropped by `JSON.stringify`, as if it had never been sent.
  const apply = async (more: object) =>
    (await ask('chiara', 'POST /apply', { ...APPLICATION, idDocumentKey: own.key, ...more })).status;
  // Each row spoils one thing. The `javascript:` link is filtered out, which leaves one profile
  // where two are needed, and a note of one blank counts as empty. Dana's application is answered
  // with 404, just like one that doesn't exist.
  const refused: [object, number][] = [
    [{ idDocumentKey: undefined }, 400],
    [{ idDocumentKey: others.key }, 400],
    [{ payoutQrKey: others.key }, 400],
    [{ type: 'ORGANIZATION' }, 400],
    [{ portfolioUrls: ['https://a.test/', 'javascript:alert(1)'] }, 400],
    [{ payoutInfo: { note: ' ' } }, 400],
    [{ agreedToTerms: false }, 400],
    [{ jobId: 'job-winter' }, 404],
    [{ applicationId: 'application-dana' }, 404],
  ];
  // One after the other, and compared together with `more`, so that a failure shows which row it
  // was.
  for (const [more, status] of refused) expect([more, await apply(more)]).toEqual([more, status]);
  expect((await meOf('chiara')).application).toBeNull();

  // The name is sent along with the type INDIVIDUAL, for which an empty `orgName` is kept, as is
  // checked below.
  expect(await apply({ jobId: 'job-recipes', orgName: 'Not a person' })).toBe(204);
  expect(await apply({})).toBe(409);
  const { application } = await meOf('chiara');
  expect(application).toMatchObject({ status: 'PENDING', jobId: 'job-recipes', orgName: '', taxIdEnd: '05X' });
  // Searches the whole answer as text, so the full tax id and the key of the ID are found under
  // whatever name they might appear.
  expect(JSON.stringify(application)).not.toMatch(new RegExp(`${APPLICATION.taxId}|${own.key}`));
});

test('a contractor hears by mail when their money is to go elsewhere, and of no other change', async () => {
  // Empties the shared array in place and returns that same array. What it holds has to be checked
  // before the next call, which empties it again.
  const told = async (more: object) => {
    mails.length = 0;
    expect((await ask('ben', 'PATCH /me', { ...APPLICATION, ...more })).ok).toBe(true);
    return mails;
  };
  const elsewhere = { payoutInfo: { ...APPLICATION.payoutInfo, accountEmail: 'x@evil.test' } };
  // The same request has just put Chiara's contact address on Ben's profile, yet the mail goes to
  // Ben's own address.
  expect(await told(elsewhere)).toEqual([expect.stringMatching(/^ben@lumivex.test: Where you are paid/)]);
  // The payout details are the same as in the request before, so only the occupation differs.
  expect(await told({ ...elsewhere, occupation: 'Baker' })).toEqual([]);
});

test('a job that has closed is still there for whoever has applied for it, and for nobody else', async () => {
  const jobsOf = async (person: string) => {
    const { jobs } = (await (await ask(person, 'GET /jobs')).json()) as { jobs: Job[] };
    return jobs.map(({ id, status }) => `${id} ${status}`);
  };
  expect((await ask('ada', 'POST /../sys-admin/contractors/jobs/job-choirs/close')).status).toBe(204);
  // Dana has no task of this job. She sees it because her latest application names it.
  expect(await jobsOf('dana')).toContain('job-choirs CLOSED');
  expect((await jobsOf('emil')).join()).not.toMatch(/job-choirs|CLOSED/);
});

test('an application that was sent back keeps what isn’t sent anew', async () => {
  const before = kept<KeptApplication>('contractor-applications').find(({ owner }) => owner === 'dana')!;
  // Neither the tax id, the ID document nor the job is sent, so the last two have to come from the
  // application as it was kept.
  const { taxId, ...sent } = { ...APPLICATION, applicationId: before.id, occupation: 'Singer' };
  expect((await ask('dana', 'POST /apply', sent)).status).toBe(204);
  const after = kept<KeptApplication>('contractor-applications').find(({ owner }) => owner === 'dana')!;
  const { idDocumentKey, jobId, id } = before;
  expect(after).toMatchObject({
    id,
    idDocumentKey,
    jobId,
    occupation: 'Singer',
    status: 'PENDING',
    reason: null,
  });
  // The first sending has made it PENDING again, and only one with CHANGES_REQUESTED can be sent
  // again.
  expect((await ask('dana', 'POST /apply', sent)).status).toBe(409);
});

test('a task goes from step to step, and what was sent can’t be changed', async () => {
  const { id } = (await tasksOf('ben')).find(({ status }) => status === 'OPEN')!;
  const links = { resultUrls: ['https://work.test/1', 'file:///etc/passwd'], postUrls: [] };
  const step = async (action: string, body: object = links) =>
    (await ask('ben', `POST /tasks/${id}/${action}`, body)).status;
  const deliver = async (body: object) => (await ask('ben', `PATCH /tasks/${id}/result`, body)).status;
  const film = await sendPicture('ben', 'video');

  // `constructor` is found on any plain object, so a careless lookup of the action by its name
  // would take it for a real one.
  expect([await step('done'), await step('pay'), await step('constructor')]).toEqual([409, 404, 404]);
  const nothing = { resultUrls: [], postUrls: [] };
  // A task can be started with nothing to show, but not handed in that way.
  expect([await step('start', nothing), await step('done', nothing)]).toEqual([204, 400]);
  expect(await deliver(links)).toBe(204);
  expect(Date.parse((await taskNow(id)).startedAt!)).toBeGreaterThan(Date.now() - 60_000);
  // The kind and content type claimed here are ignored: the check below finds those that were kept
  // at the upload. The links sent before also stay, as this body doesn't mention them.
  expect(await deliver({ resultUploads: [{ ...film, kind: 'video', contentType: 'text/html' }] })).toBe(204);
  expect(await deliver({ resultUploads: [await sendPicture('chiara')] })).toBe(400);
  // An empty body hands in what was delivered before.
  expect(await step('done', {})).toBe(204);
  expect([await step('start'), await deliver({ resultUrls: [] })]).toEqual([409, 409]);
  expect(await taskNow(id)).toMatchObject({
    status: 'DONE',
    resultUrls: ['https://work.test/1'],
    resultUploads: [{ ...film, kind: 'screenshot', contentType: 'image/png' }],
  });
  // Comments are still taken once the task is DONE, and are trimmed. 5000 characters is the most.
  expect(await step('comments', { body: ' Here it is ' })).toBe(204);
  expect(await step('comments', { body: 'x'.repeat(5001) })).toBe(400);
  expect((await taskNow(id)).comments).toMatchObject([{ by: 'contractor', body: 'Here it is' }]);
});

test('a job that is changed later stays as it was agreed for whoever has it', async () => {
  const budgetOf = async (person: string) => {
    const { jobs } = (await (await ask(person, 'GET /jobs')).json()) as { jobs: Job[] };
    return jobs.find(({ id }) => id === 'job-budget')!;
  };
  const before = await budgetOf('ben');
  const more = { ...before, deliverableCount: 9, payPerTaskCents: 1, completionDays: 1 };
  const changed = await ask('ada', 'PATCH /../sys-admin/contractors/jobs/job-budget', more);
  expect(changed.status).toBe(204);
  // Ben's view is made from his own four tasks at 8,500 cents, 34,000 in all, so the new pay
  // doesn't reach it. Chiara has no task of this job and sees the new terms: 9 tasks at 1 cent, 9
  // in all.
  expect(await budgetOf('ben')).toEqual(before);
  expect(await budgetOf('chiara')).toEqual({ ...more, payTotalCents: 9 });
  const own = (await tasksOf('ben')).filter(({ jobId }) => jobId === before.id);
  expect(own.map(({ jobCompletionDays }) => jobCompletionDays)).toEqual([28, 28, 28, 28]);
});

test('nobody else finds a contractor’s tasks and files', async () => {
  const [task] = await tasksOf('ben');
  // An attachment of a staff comment: Ada's file, which the samples share with Ben.
  const file = (await tasksOf('ben')).flatMap(({ comments }) => comments.flatMap((c) => c.attachments))[0]!;
  expect((await ask('ben', `GET /files/${file.key}`)).status).toBe(200);
  for (const person of ['chiara', 'dana', 'emil', 'ada']) {
    expect(await tasksOf(person)).toEqual([]);
    const tries = [
      `PATCH /tasks/${task!.id}/result`,
      `POST /tasks/${task!.id}/comments`,
      `POST /tasks/${task!.id}/start`,
    ];
    const answers = await Promise.all(tries.map((route) => ask(person, route, { body: 'Hi' })));
    expect(answers.map(({ status }) => status)).toEqual([404, 404, 404]);
    expect((await ask(person, 'PATCH /me', APPLICATION)).status).toBe(404);
    // Ada is left out because the file is her own.
    if (person !== 'ada') expect((await ask(person, `GET /files/${file.key}`)).status).toBe(404);
  }
  expect((await ask('nobody', 'GET /me')).status).toBe(401);
});

test('each figure is the sum of the kept tasks, in each currency', async () => {
  const database = await (await DuckDBInstance.create()).connect();
  const path = join(folder, 'partners/tasks.json');
  // Works out the figures a second time, straight from the kept file. Statuses without a case of
  // their own are lowered, which gives `approved` and `paid`, the very names of the figures.
  const answer = await database.runAndReadAll(
    `select case when status in ('OPEN', 'WORKING') then 'underWay' when status = 'DONE' then 'waiting'
       else lower(status) end as figure, currency, sum(payAmountCents)::int as cents
     from read_json('${path}') where contractorId = 'ben' group by all order by all`,
  );
  const { figures } = await meOf('ben');
  const shown = Object.entries(figures!).flatMap(([figure, sums]: [string, Money[]]) =>
    sums.map(({ currency, cents }) => [figure, currency, cents].join()),
  );
  expect(shown.sort()).toEqual(answer.getRows().map((row) => row.join()));
  // Two empty lists would be equal too. Ben's samples alone give five pairs: USD in all four
  // figures, and EUR under way.
  expect(shown.length).toBeGreaterThan(4);
});
