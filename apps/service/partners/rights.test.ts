// Each route of the programmes and of the tools for growth, asked as each sample person: nobody gets what is somebody else's,
// and to whoever doesn't run the service, the staff's side isn't there. A new route is asked, too.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { People, type Person } from '../accounts/people.ts';
import { growthArea } from '../growth/growth-area.ts';
import { Outbox } from '../outbox/outbox.ts';
import type { Call, Routes, World } from '../serving/area.ts';
import { partnersArea } from './partners-area.ts';

/**
 * Builds the partners' and growth routes over a temporary folder and calls their handlers
 * directly, without a server. The setup picks a task, a file and an application of one sample
 * person, and `ask` puts these into the paths. The tests take the routes from the tables
 * themselves and compare the statuses for the other people with what each should get. The last
 * test searches the answers for private texts from the kept records.
 */
let folder: string;
let people: People;
let routes: Routes;
let growth: Routes;
/** What the names of the routes stand for: all of it is Ben's, or nobody's. */
let named: Record<string, string>;

/**
 * Reads what is on disk, so the expected values don't pass through the routes under test.
 */
const kept = (name: string): Record<string, unknown>[] =>
  JSON.parse(readFileSync(join(folder, 'partners', `${name}.json`), 'utf8'));

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-rights-'));
  people = new People(join(folder, 'people.json'));
  people.addGuest();
  // Only what these areas need is filled in; the casts hide the rest, so an area that begins to
  // use more of `World` needs it added here.
  const world: Partial<World> = { people, outbox: new Outbox(() => {}) };
  const options = { folder } as World['options'];
  routes = (await partnersArea({ ...(world as World), options })).routes!;
  growth = (await growthArea({ ...(world as World), options })).routes!;
  const card = kept('contractor-applications').find(({ owner }) => owner === 'ben')!;
  const task = kept('tasks').find(({ contractorId }) => contractorId === 'ben')!;
  named = { task: String(task.id), file: String(card.idDocumentKey), application: String(card.id) };
});
afterAll(() => rmSync(folder, { recursive: true }));

async function ask(route: string, person: Person | null): Promise<{ status: number; text: string }> {
  const call: Partial<Call> = {
    person,
    request: new Request('http://service.test/'),
    query: new URLSearchParams(),
    // Names outside `named`, such as `action`, become `approve`, which is a real action: a 404
    // then isn't owed to an unknown one.
    param: (name) => named[name] ?? 'approve',
    json: async () => ({ body: 'Hi', reason: 'No', paymentReference: 'B-7' }),
  };
  const said = await ({ ...routes, ...growth }[route]!.answer(call as Call) as Promise<unknown>);
  // Handlers may return plain data, which counts as 200. `JSON.stringify` gives `undefined` for a
  // handler without an answer, hence the empty text.
  if (!(said instanceof Response)) return { status: 200, text: JSON.stringify(said) ?? '' };
  return { status: said.status, text: await said.text() };
}
const statusFor = async (route: string): Promise<Record<string, number>> => {
  // Ada runs the service and Ben owns what `named` points to, so both would rightly get through.
  // `null` stands for somebody who isn't signed in.
  const asked = [...people.all.filter(({ id }) => id !== 'ada' && id !== 'ben'), null];
  const answers = asked.map(async (person) => [
    person?.isGuest ? 'guest' : (person?.id ?? 'nobody'),
    (await ask(route, person)).status,
  ]);
  return Object.fromEntries(await Promise.all(answers));
};

test('whoever has only typed an address can’t apply in its owner’s name', async () => {
  // Mia needn't be among the kept people, since the handlers take the person from the call.
  const mia: Person = { id: 'mia', displayName: 'Mia Berg', email: 'mia@berg.test', emailVerified: false };
  const apply = ['affiliate', 'ambassador', 'contractor'].map((one) => ask(`POST /${one}/apply`, mia));
  expect((await Promise.all(apply)).map(({ status }) => status)).toEqual([403, 403, 403]);
});

test('the staff’s side is there for nobody else', async () => {
  const ofStaff = [
    ...Object.keys(routes).filter((route) => route.includes('/sys-admin/')),
    ...Object.keys(growth),
  ];
  // Without a least number, a filter that finds nothing would let the loop pass without asking
  // anything.
  expect(ofStaff.length).toBeGreaterThan(25);
  const none = { chiara: 404, dana: 404, emil: 404, guest: 404, nobody: 401 };
  // The route stands on both sides so that a failure names it.
  for (const route of ofStaff) expect([route, await statusFor(route)]).toEqual([route, none]);
});

test('a task or file is there for its own person, whatever is sent', async () => {
  // Takes paths outside `/sys-admin` with a `:task` or `:file` in them: `PATCH
  // /contractor/tasks/:task/result` matches, `GET /contractor/tasks` doesn't.
  const ofOne = Object.keys(routes).filter((route) => /^\S+ \/(?!sys-admin).*:(?:task|file)/.test(route));
  expect(ofOne.length).toBeGreaterThan(3);
  // Guests get 403, not 404, because `partner` turns them away before the task or file is looked
  // up.
  const none = { chiara: 404, dana: 404, emil: 404, guest: 403, nobody: 401 };
  for (const route of ofOne) expect([route, await statusFor(route)]).toEqual([route, none]);
});

test('nobody reads how somebody else lives and is paid, and nobody at all a whole tax id', async () => {
  const reads = Object.keys(routes).filter((route) => route.startsWith('GET ') && !route.includes('/terms/'));
  const records = ['contractor-applications', 'contractors', 'affiliate-applications'].flatMap(kept);
  // Records without an `owner` count as belonging to their own `id`. `Object(...)` makes a missing
  // `payoutInfo` an empty object. Texts are escaped as in JSON and lose their outer quotes,
  // because the answers are searched as JSON: a line break in an address would otherwise not be
  // found.
  const secrets = records.flatMap(({ id, owner = id, address, taxId, payoutInfo }) =>
    [address, taxId, Object(payoutInfo).accountEmail]
      .filter(Boolean)
      .map((text) => ({ owner, isTaxId: text === taxId, text: JSON.stringify(text).slice(1, -1) })),
  );
  expect(secrets.length).toBeGreaterThan(8);
  for (const person of people.all.filter(({ isGuest }) => !isGuest)) {
    for (const route of reads) {
      // Staff read the one record that they have opened.
      const isOpened = route.includes('/sys-admin/') && route.includes(':');
      const { text: answer } = await ask(route, person);
      const found = secrets.filter(({ text }) => answer.includes(text));
      // A whole tax id is wrong in front of anybody, its owner included. Other texts are wrong
      // unless they are the reader's own or in a single record opened by staff.
      const wrong = found.filter(({ owner, isTaxId }) => isTaxId || (owner !== person.id && !isOpened));
      expect([person.id, route, wrong]).toEqual([person.id, route, []]);
    }
  }
});
