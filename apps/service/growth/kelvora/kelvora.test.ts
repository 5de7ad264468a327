// The analysis console's part of the service, asked as its people: a company goes from its name to a decision.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type {
  BeliefInDetail,
  Company,
  HistoryEvent,
  NewObservation,
  Overview,
} from '#shared/service/growth/kelvora.ts';
import { type Service, startService } from '../../service.ts';
import { cookieOf } from '../../test-cookies.ts';
import { BROTZEIT } from './samples/brotzeit.ts';
import { CHORHEFT } from './samples/chorheft.ts';
import { tell } from './samples/story.ts';

let folder: string;
let service: Service;
/**
 * A variable, so that a single test can hold the script back. By default the script answers at
 * once.
 */
let pace = async (): Promise<unknown> => undefined;
const cookies: Record<string, string> = {};

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-kelvora-'));
  // Port 0 lets the system choose a free one, so the tests ask `service.origin` for the address.
  const options = { port: 0, folder, built: folder, desktopPort: 0, sendMail() {} };
  // The arrow function looks `pace` up at each call; handing over `pace` itself would fix the
  // first one for good.
  service = await startService({ ...options, reasoningPace: () => pace() });
  // Ada may use the console; Emil is there to be refused.
  for (const person of ['ada', 'emil']) {
    cookies[person] = await cookieOf(service.origin, person);
  }
});
// The service is closed first, so that it no longer uses the folder when that is removed.
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * A route is a method, a space and a path below the companies. "POST " with nothing after the
 * space therefore means the list itself.
 */
const ask = (route: string, body?: object, person = 'ada'): Promise<Response> => {
  const [method, path = ''] = route.split(' ');
  const headers = { cookie: cookies[person] ?? '', 'Content-Type': 'application/json' };
  const address = `${service.origin}/api/v1/kelvora/companies${path}`;
  return fetch(address, { method, headers, body: body && JSON.stringify(body) });
};
const read = async <Answer>(path: string) => (await (await ask(`GET ${path}`)).json()) as Answer;
/**
 * Gives the path of the new company with its slash, ready to be put in front of further paths.
 */
const make = async (name: string) => `/${((await (await ask('POST ', { name })).json()) as Company).id}`;

/**
 * Has what the top rung asks for, and is tied to no belief until a test adds an `assumptionId`.
 */
const PAID: NewObservation = {
  title: 'Five of twelve paid',
  description: '',
  source: 'Bank',
  type: 'PAYMENT',
  direction: 'SUPPORTS',
  strength: 'DECISIVE',
  limitations: ['One town', ''],
};

test('all twelve steps lead from a name to a decision, and on to the next question', async () => {
  const company = await make('acme.test');
  const now = () => read<Overview>(company);
  const seen: string[] = [];
  // Writes down which step was due before the request, then expects the request to succeed.
  const step = async (route: string, body?: object) => {
    seen.push((await now()).nextAction!.kind);
    const [method, path] = route.split(' ');
    expect((await ask(`${method} ${company}/${path}`, body)).status).toBe(204);
  };
  await step('POST analyze');
  const { snapshot } = await now();
  // Sends the model's own statements back, one to a line, which is how the service tells them
  // apart: a confirmation without a correction.
  await step('POST describe', { text: snapshot!.statements.join('\n') });
  await step('POST assumptions');
  await step('POST investigation');
  await step('POST experiments');
  const experiment = `experiments/${(await now()).experiment!.id}`;
  await step(`PATCH ${experiment}`, { status: 'APPROVED' });
  await step(`PATCH ${experiment}`, { status: 'RUNNING' });
  const { id: assumptionId, category } = (await now()).investigation!.primaryAssumption!;
  expect(category).toBe('PRICING');
  // Tied to the belief in question, so that it counts for it below.
  await step('POST evidence', { ...PAID, assumptionId });
  // Closes the experiment after the evidence has already taken the loop to 'interpret_evidence',
  // which is therefore seen twice.
  await step(`PATCH ${experiment}`, { status: 'CLOSED' });
  // It is still the one whose evidence is to be read.
  expect((await now()).experiment?.status).toBe('CLOSED');
  await step(`POST ${experiment}/interpret`);
  // The overview doesn't contain the moves, so the details of each belief are fetched.
  const details = await Promise.all(
    (await now()).beliefs.map(({ id }) => read<BeliefInDetail>(`${company}/assumptions/${id}`)),
  );
  const moves = details.flatMap(({ beliefUpdates }) => beliefUpdates);
  expect(moves.map(({ aiSuggestedStatus }) => aiSuggestedStatus)).toContain('KELVORA');
  // The moves are only suggested so far, so no signal may have changed.
  expect((await now()).beliefs.every(({ signal }) => signal === 'UNKNOWN')).toBe(true);
  // One after the other: the loop stays at 'confirm_beliefs' until the last of them is confirmed.
  for (const { id } of moves) await step(`POST moves/${id}/confirm`);
  expect((await now()).beliefs.find(({ id }) => id === assumptionId)).toMatchObject({
    signal: 'KELVORA',
    supportingCount: 1,
  });
  await step('POST decisions', { text: 'Take the money' });
  expect(await now()).toMatchObject({ investigation: null, decisions: [{ text: 'Take the money' }] });
  await step('POST investigation');
  // The set takes out repeated steps, so twelve means that every step of the loop was due at some
  // time.
  expect(new Set(seen).size).toBe(12);
  // The next question must be about another belief than the one just decided.
  expect((await now()).investigation!.primaryAssumption!.id).not.toBe(assumptionId);
});

test('what isn’t next, isn’t there or isn’t whole is refused, and changes nothing', async () => {
  const company = await make('A choir');
  // Another company that already has beliefs. One of their ids exists, but not in the company that
  // is tested.
  const other = `/${(await read<{ companies: Company[] }>('')).companies.find(({ name }) => name !== 'A choir')!.id}`;
  const { beliefs } = await read<Overview>(other);
  // The whole overview is compared at the end, so that a refusal that had still changed something
  // would show.
  const before = await read(company);
  const refused = async (route: string, body?: object, person?: string) =>
    (await ask(route, body, person)).status;
  // A new company is at 'analyze', so neither a decision nor an experiment is due.
  expect(await refused(`POST ${company}/decisions`, { text: 'x' })).toBe(409);
  expect(await refused(`POST ${company}/experiments`)).toBe(409);
  expect(await refused(`POST ${company}/describe`, { text: ' \n ' })).toBe(400);
  expect(await refused(`POST ${company}/evidence`, { ...PAID, type: 'RUMOUR' })).toBe(400);
  expect(await refused(`POST ${company}/evidence`, { ...PAID, assumptionId: beliefs[0]!.id })).toBe(400);
  expect(await refused(`POST ${company}/moves/x/confirm`)).toBe(404);
  expect(await refused('POST ', { name: ' ' })).toBe(400);
  // Emil gets the same answer as for a company that doesn't exist.
  expect(await refused(`GET ${company}`, undefined, 'emil')).toBe(404);
  expect(await read(company)).toEqual(before);
});

test('an experiment of an earlier question can be closed while another one is being designed', async () => {
  const company = await make('earlier.test');
  const now = () => read<Overview>(company);
  const post = (path: string, body?: object) => ask(`POST ${company}/${path}`, body);
  const move = (id: string, status: string) => ask(`PATCH ${company}/experiments/${id}`, { status });
  // Describing it straight away skips the reading by the model.
  await post('describe', { text: 'It bakes.' });
  for (const path of ['assumptions', 'investigation', 'experiments']) await post(path);
  const first = (await now()).experiment!.id;
  // It stays at RUNNING on purpose, to be closed after the next experiment has been designed.
  for (const status of ['APPROVED', 'RUNNING']) await move(first, status);
  await post('evidence', PAID);
  await post(`experiments/${first}/interpret`);
  // A decision is refused until no move is open, so those of all beliefs are confirmed first.
  for (const { id } of (await now()).beliefs) {
    const { beliefUpdates } = await read<BeliefInDetail>(`${company}/assumptions/${id}`);
    for (const update of beliefUpdates) await post(`moves/${update.id}/confirm`);
  }
  await post('decisions', { text: 'Go on' });
  for (const path of ['investigation', 'experiments']) await post(path);
  // The older experiment may be closed, but the loop must stay with the new one, which still waits
  // for its review.
  expect((await move(first, 'CLOSED')).status).toBe(204);
  expect(await now()).toMatchObject({
    nextAction: { kind: 'review_experiment' },
    experiment: { status: 'DESIGNED' },
  });
});

test('what somebody has observed is kept whole, or refused', async () => {
  const company = await make('A library');
  const record = async (description: string) =>
    (await ask(`POST ${company}/evidence`, { ...PAID, description })).status;
  // Nearly 19,000 characters, well within the limit of 50,000; the other text is above it.
  // Trimmed, so that a space at the end can't make the comparison fail.
  const interview = 'She said it again. '.repeat(1000).trim();
  expect([await record(interview), await record('x'.repeat(60_000))]).toEqual([204, 400]);
  // One entry shows both things: the long text came through uncut, and the refused one left
  // nothing behind.
  expect((await read<Overview>(company)).evidence.map(({ description }) => description)).toEqual([interview]);
});

test('a lost answer ends nothing, and whoever asks again waits for the same work', async () => {
  const company = await make('lost.test');
  const waiting: (() => void)[] = [];
  // From here on a pause ends when the test says so, by calling what was collected.
  pace = () => new Promise<void>((resolve) => waiting.push(resolve));
  const lost = ask(`POST ${company}/analyze`);
  // Two pauses are open: the first of three for the work, and the one after which the answer is
  // given up.
  await expect.poll(() => waiting.length).toBe(2);
  // splice empties the list while it hands the functions out, so the count below starts from zero.
  for (const go of waiting.splice(0)) go();
  expect((await lost).status).toBe(504);
  // The work is now in its second pause and has written nothing.
  expect((await read<Overview>(company)).snapshot).toBeNull();
  const again = ask(`POST ${company}/analyze`);
  // By the time that this is answered, the question before it has been heard.
  await read(company);
  // The second pause still waits in the list. This has to be changed before it is released, so
  // that the third one ends by itself.
  pace = async () => undefined;
  // Had the second request started work of its own, there would be two here.
  await expect.poll(() => waiting.length).toBe(1);
  for (const go of waiting.splice(0)) go();
  expect((await again).status).toBe(204);
  // A single SNAPSHOT_WRITTEN proves that two requests led to one piece of work.
  const events = await read<{ events: HistoryEvent[] }>(`${company}/events`);
  expect(events.events.map(({ type }) => type)).toEqual(['SNAPSHOT_WRITTEN', 'COMPANY_NAMED']);
});

test('a belief of which nothing new was observed stays where it is, also on the top rung', () => {
  const moves = [CHORHEFT, BROTZEIT].flatMap((story) =>
    tell(story).beliefs.flatMap((one) => one.beliefUpdates),
  );
  // Without moves the next check would pass with nothing to look at.
  expect(moves.length).toBeGreaterThan(5);
  expect(moves.filter(({ aiRationale }) => aiRationale.includes('\nNothing.'))).toEqual([]);
});

test('the samples are in the middle of things, and have a long history', async () => {
  const { companies } = await read<{ companies: Company[] }>('');
  // The list shows the newest first, so the samples are at its end, behind the companies that
  // other tests have made.
  const [middle, decided] = companies.slice(-2);
  const overview = await read<Overview>(`/${middle!.id}`);
  expect(overview.nextAction?.kind).toBe('interpret_evidence');
  expect([overview.beliefs.length, overview.evidence.length]).toEqual([12, 40]);
  expect(overview.evidence.filter(({ kelvora }) => kelvora)).toHaveLength(1);
  const { events } = await read<{ events: HistoryEvent[] }>(`/${decided!.id}/events`);
  expect(events.length).toBeGreaterThanOrEqual(60);
  const times = events.map(({ createdAt }) => createdAt);
  // Sorting ISO times as text puts them in order of time; turned round, that has to be the order
  // in which they came.
  expect(times).toEqual(times.toSorted().toReversed());
});
