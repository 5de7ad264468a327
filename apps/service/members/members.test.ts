// Who may do what in a workspace, and what outlives a new address and a restart.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { CopyJob, WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';

/**
 * Each run gets a directory of its own. It survives the restarts inside the tests and goes in
 * `afterAll`.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-members-'));
/**
 * Collects mail in the order it is sent, across restarts too. Tests read tokens out of it, often
 * from the last entry, so an extra mail in between would give them the wrong one.
 */
const mails: string[] = [];
/**
 * Every restart uses these same options and so finds the data of the run before. Port 0 lets the
 * system pick a free port, which is why addresses are built from `service.origin`.
 */
const options = {
  port: 0,
  folder,
  built: folder,
  desktopPort: 0,
  sendMail: (to: string, text: string) => mails.push(`${to}: ${text}`),
};
const STUDIO = '/workspaces/ws-harbour';
/**
 * Replaced by the tests that restart. Helpers read it at each call and so reach the running
 * service. The tests share its state and build on each other in file order.
 */
let service: Service;

beforeAll(async () => {
  service = await startService(options);
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Sends one request as the given person. `route` is a method and a path with one space between
 * them, so spaces inside a path must be encoded.
 */
async function ask<Answer = Record<string, unknown>>(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  // An answer without JSON, such as the 204 after deleting a workspace, gives null instead of
  // failing the test.
  return { code: answer.status, said: (await answer.json().catch(() => null)) as Answer };
}

/**
 * The four codes in each row below follow this order. Chiara and Ben are stopped at the admin
 * routes, Dana passes them as admin, and only Ada, the owner, may reset.
 */
const people = ['chiara', 'ben', 'dana', 'ada'] as const;

test.each([
  ['the list of members', 'GET /members', 200, 200, 200, 200],
  ['invitations', 'GET /invites', 403, 403, 200, 200],
  ['requests to join', 'GET /join-requests', 403, 403, 200, 200],
  ['ways in', 'GET /access', 403, 403, 200, 200],
  ['folders to copy', 'GET /clone', 403, 403, 200, 200],
  ['another name', 'PATCH ', 403, 403, 200, 200],
  ['a reset of nothing', 'POST /reset', 403, 403, 403, 200],
  ['an owner invited', 'POST /invites', 403, 403, 403, 403],
  ['the owner removed', 'DELETE /members/ada', 403, 403, 403, 403],
])('%s, for each role', async (_what, route, ...codes) => {
  // “PATCH ” keeps its trailing space so that `below` is an empty string and the path is the
  // workspace itself. Without it `below` would be undefined and end up as text in the path.
  const [method, below] = route.split(' ');
  // `fetch` throws on a GET with a body. The role OWNER is what gets the invitation refused for
  // all four, the owner included.
  const body = method === 'GET' ? undefined : { role: 'OWNER', email: 'x@example.com' };
  // The requests run side by side, but `Promise.all` keeps the order of `people`, so the codes can
  // be compared by position.
  const answers = await Promise.all(people.map((person) => ask(person, `${method} ${STUDIO}${below}`, body)));
  expect(answers.map(({ code }) => code)).toEqual(codes);
});

test('a blocked address finds every way in closed, and whoever would let it in is told', async () => {
  const email = 'emil@lumivex.test';
  const link = 'http://localhost/app/harbour/Spring%20fair/Plan/index.html';
  const askForAccess = () => ask('emil', 'POST /access-requests', { link, role: 'VIEWER' });
  await ask('ada', `POST ${STUDIO}/invites`, { email, role: 'EDITOR' });
  await askForAccess();
  const notices = async () =>
    (await ask<{ type: string; resourceId: string }[]>('ada', 'GET /notifications')).said.filter(
      ({ type }) => type === 'access_request',
    );
  // The notice, the join request and the invitation are all fetched before the block, so the tries
  // below meet real, open entries and not missing ones.
  const [asked] = await notices();
  const { said: waiting } = await ask<{ id: string }[]>('ada', `GET ${STUDIO}/join-requests`);
  // Finds the first invitation link in all the mail so far. That is Emil's, since the table above
  // had every invitation refused.
  const invited = /invite\?token=(\w+)/.exec(mails.join())![1];

  await ask('ada', `POST ${STUDIO}/blocks`, { email });
  await askForAccess();
  // Still the one notice from before the block: the second request for access has told the owner
  // nothing new.
  expect(await notices()).toHaveLength(1);
  const tries = [
    ['emil', 'POST /workspaces/join-by-handle', { handle: 'harbour' }],
    ['emil', `POST /invites/${invited}/accept`],
    ['ada', `POST ${STUDIO}/join-requests/${waiting[0]!.id}/approve`],
    ['ada', `POST /access-requests/${asked!.resourceId}/approve`, { role: 'VIEWER', scope: 'workspace' }],
    ['ada', `POST ${STUDIO}/share`, { folderId: 'harbour/Open day', emailOrUserId: email, role: 'VIEWER' }],
  ] as const;
  const answers = [];
  // One after the other, so each try meets the state the one before has left.
  for (const [person, route, body = {}] of tries) answers.push((await ask(person, route, body)).code);
  // Emil's own two tries get 403. Ada's three get 409, a conflict she can end by unblocking.
  expect(answers).toEqual([403, 403, 409, 409, 409]);
  await ask('ada', `DELETE ${STUDIO}/blocks/${email}`);
  // Lifting the block gives no membership: for Emil the workspace still can't be found.
  expect((await ask('emil', `GET ${STUDIO}/members`)).code).toBe(404);
});

test('whoever asks for a page gets that page, or the whole workspace, and no longer than its owner wants', async () => {
  const OWN = '/workspaces/ws-ada';
  const page = 'ada/Alone/index.html';
  // Alone holds one page and Diary two. The difference decides whether a request also offers a
  // project, as `letIn` checks.
  for (const path of [page, 'ada/Diary/index.html', 'ada/Diary/May.html'])
    await ask('ada', `POST /files/${path}`, { content: 'Hello' });
  const reads = async () => {
    const look = async (name: string) => (await ask('emil', `GET /files/ada/${name}/index.html`)).code === 200;
    return [await look('Alone'), await look('Diary')];
  };
  // Goes the whole way each time: Emil asks, Ada finds the notice, looks at the request and
  // approves it with the given scope.
  const letIn = async (scope: string, wanted = page) => {
    const link = `http://localhost/app/${wanted}`;
    await ask('emil', 'POST /access-requests', { link, role: 'VIEWER' });
    const notices = await ask<{ type: string; resourceId: string }[]>('ada', 'GET /notifications');
    const { resourceId } = notices.said.find(({ type }) => type === 'access_request')!;
    const { said } = await ask('ada', `GET /access-requests/${resourceId}`);
    // For a page in Diary the request also names the folder as a project. For the only page in
    // Alone there is none.
    const project = wanted === page ? null : { name: 'Diary', canShare: true };
    expect(said).toMatchObject({ page: { canShare: true }, project });
    return (await ask('ada', `POST /access-requests/${resourceId}/approve`, { role: 'VIEWER', scope })).code;
  };
  // The first value is the code of the approval, the second what Emil reads afterwards: Alone
  // opens, Diary stays closed.
  expect([await letIn('page'), await reads()]).toEqual([200, [true, false]]);
  // A page is given until its link is turned off.
  const turnOff = async (path: string) => {
    // The approval has left a share link on the page. It is looked up by path because deleting
    // needs its id.
    const { said: link } = await ask('ada', `GET /share-links?path=${path}`);
    await ask('ada', `DELETE /share-links/${link.id}`);
  };
  await turnOff(page);
  expect(await reads()).toEqual([false, false]);

  const readsMay = async () => (await ask('emil', 'GET /files/ada/Diary/May.html')).code === 200;
  // May.html opens while the index page of the same folder stays closed, so a page's scope doesn't
  // reach its neighbours.
  expect([await letIn('page', 'ada/Diary/May.html'), await readsMay(), await reads()]).toEqual([
    200,
    true,
    [false, false],
  ]);
  await turnOff('ada/Diary/May.html');
  expect(await readsMay()).toBe(false);

  const email = 'emil@lumivex.test';
  // Refused while nobody else belongs to Ada's workspace. The same call gets 200 further down,
  // once Emil has joined.
  expect((await ask('ada', `POST ${OWN}/blocks`, { email })).code).toBe(403);
  expect([await letIn('workspace'), await reads()]).toEqual([200, [true, true]]);
  const change = async (role: string) => (await ask('ada', `PATCH ${OWN}/members/emil`, { role })).code;
  // Even the owner can't hand this workspace on, though the studio's owner can, as the test of
  // roles shows.
  expect([await change('EDITOR'), await change('OWNER')]).toEqual([200, 403]);
  expect((await ask('ada', `POST ${OWN}/blocks`, { email })).code).toBe(200);
  // A 200 and not a 404 means that Emil still belonged after the block. Blocking closes the ways
  // in and removes nobody.
  expect((await ask('ada', `DELETE ${OWN}/members/emil`)).code).toBe(200);
  expect(await reads()).toEqual([false, false]);
  expect((await ask('ada', `DELETE ${OWN}/blocks/${email}`)).code).toBe(200);
});

test('whoever is removed comes back by none of their links, only when they are invited anew', async () => {
  const file = 'Open%20day/index.html';
  const mayRead = async () => (await ask('ben', `GET /files/harbour/${file}`)).code === 200;
  const share = { folderId: 'harbour/Open day', emailOrUserId: 'ben@lumivex.test', role: 'EDITOR' };
  const made = await ask<{ url: string }>('ben', 'POST /share-links', {
    path: 'harbour/Open day',
    role: 'EDITOR',
  });
  // The link's token is whatever follows “/s/” in its address.
  const open = async (person: string) =>
    (await ask(person, `POST /share-links/${made.said.url.split('/s/')[1]}/open`, {})).code;
  await ask('ada', `POST ${STUDIO}/share`, share);
  // Goes to another address than the one of Ben's account. He tries it after his removal, to show
  // that a different address doesn't bring him back.
  await ask('ada', `POST ${STUDIO}/invites`, { email: 'ben.at.home@example.com', role: 'ADMIN' });
  const kept = /invite\?token=(\w+)/.exec(mails.at(-1)!)![1];
  // Proves that Ben's link works while he belongs, so the 410 after his removal has a cause.
  expect(await open('chiara')).toBe(200);
  // Here Ben himself shares with an outsider. What he has given out must end with his membership
  // too, as the 410 for Emil shows.
  await ask('ben', `POST ${STUDIO}/share`, { ...share, emailOrUserId: 'ben.elsewhere@example.com' });
  const mailed = /share-invite\?token=(\w+)/.exec(mails.at(-1)!)![1];
  expect((await ask('ada', `DELETE ${STUDIO}/members/ben`)).code).toBe(200);
  const account = { displayName: 'Somebody', password: 'long enough' };
  expect((await ask('emil', `POST /share-invites/${mailed}/redeem`, account)).code).toBe(410);
  expect((await ask('ben', `POST /invites/${kept}/accept`)).code).toBe(403);
  expect(await mayRead()).toBe(false);
  // The removal has to be on disk, not just in memory, or the old links would open again after a
  // restart.
  await service.close();
  service = await startService(options);
  expect([await open('ben'), await mayRead(), await open('emil')]).toEqual([410, false, 410]);
  // The link that is open to all now gives Ben a request to be decided, not a membership.
  expect((await ask('ben', 'POST /join/join-harbour')).said).toEqual({ requested: true });

  await ask('ada', `POST ${STUDIO}/share`, share);
  // Being shared with anew opens the folder and makes his old link work for him again.
  expect([await mayRead(), await open('ben')]).toEqual([true, 200]);
  await ask('ada', `POST ${STUDIO}/invites`, { email: 'ben@lumivex.test', role: 'EDITOR' });
  // Reads the newest mail, so nothing may be sent between the invitation and this line. Ben is a
  // member again afterwards, which the next test needs.
  await ask('ben', `POST /invites/${/invite\?token=(\w+)/.exec(mails.at(-1)!)![1]}/accept`);
  expect((await ask('ben', `GET ${STUDIO}/members`)).code).toBe(200);
});

test('admins change editors and viewers, only the owner admins; roles outlive a restart', async () => {
  const give = async (by: string, member: string, role: string) =>
    (await ask(by, `PATCH ${STUDIO}/members/${member}`, { role })).code;
  // “constructor” is a name every plain object inherits. A careless lookup in the roles would find
  // something there, so the answer has to be 404.
  expect([await give('dana', 'ben', 'ADMIN'), await give('ada', 'constructor', 'OWNER')]).toEqual([403, 404]);
  expect(await give('dana', 'chiara', 'EDITOR')).toBe(200);
  expect(await give('ada', 'ben', 'ADMIN')).toBe(200);
  // Ben is an admin by now, and one admin can't lower another.
  expect(await give('dana', 'ben', 'VIEWER')).toBe(403);
  // Ben as admin can't make Dana owner, but Ada can hand the workspace to him.
  expect([await give('ben', 'dana', 'OWNER'), await give('ada', 'ben', 'OWNER')]).toEqual([403, 200]);
  // Ada has given ownership away, so her attempt to change Ben fails, and Ben hands it back.
  // Whoever hands it over stays on as admin, hence Ben's role in the list below.
  expect([await give('ada', 'ben', 'ADMIN'), await give('ben', 'ada', 'OWNER')]).toEqual([403, 200]);
  await service.close();
  service = await startService(options);
  const { said } = await ask<WorkspaceMember[]>('ada', `GET ${STUDIO}/members`);
  expect(Object.fromEntries(said.map(({ id, role }) => [id, role]))).toEqual({
    ada: 'OWNER',
    ben: 'ADMIN',
    chiara: 'EDITOR',
    dana: 'ADMIN',
  });
});

test('a new address keeps the workspace, its pages and its id, also after a restart', async () => {
  // `excludeId` leaves the workspace itself out of the search, so its own present address counts
  // as free.
  const free = async (slug: string) =>
    (await ask('ada', `GET /workspaces/slug-available?slug=${slug}&excludeId=ws-harbour`)).said;
  expect(await free('harbour')).toEqual({ available: true });
  expect(await free('api')).toMatchObject({ available: false, reason: expect.stringContaining('reserved') });
  // “ben” is taken by Ben's own workspace. The suggestions count up from 2.
  expect(await free('ben')).toMatchObject({ suggestions: ['ben-2', 'ben-3', 'ben-4'] });
  expect((await ask('ada', `PATCH ${STUDIO}`, { slug: 'ben' })).code).toBe(409);
  expect((await ask('ada', `PATCH ${STUDIO}`, { slug: 'quay' })).said).toMatchObject({ id: 'ws-harbour' });
  const plan = 'Spring%20fair/Plan/index.html';
  // Reads one page under the new address and under the old one.
  const codes = async () => [
    (await ask('ben', `GET /files/quay/${plan}`)).code,
    (await ask('ben', `GET /files/harbour/${plan}`)).code,
  ];
  // The old address leads nowhere and doesn't forward to the new one.
  expect(await codes()).toEqual([200, 404]);
  await service.close();
  service = await startService(options);
  expect(await codes()).toEqual([200, 404]);
  // The old address is free again, and is another workspace's from then on.
  const { said } = await ask('ben', 'POST /workspaces', { name: 'Harbour', slug: 'harbour' });
  // The studio moved but kept the id “ws-harbour”, so the newcomer at “harbour” gets an id with
  // something added. From here on the studio's files are under “quay”, which later tests rely on.
  expect(said).toMatchObject({ id: expect.stringMatching(/^ws-harbour-/), slug: 'harbour', role: 'OWNER' });
  expect((await ask('ada', `PATCH ${STUDIO}`, { slug: 'harbour' })).code).toBe(409);
});

test('any number of people can be called by a name without Latin letters', async () => {
  const addresses = [];
  // Neither name leaves a Latin letter for an address, so both fall back to “user”. They are saved
  // in turn, because the second must find the first one taken.
  for (const [person, displayName] of Object.entries({ emil: 'Мария Иванова', chiara: '山田花子' })) {
    const { said } = await ask(
      person,
      `GET /workspaces/slug-available?slug=user&name=${encodeURIComponent(displayName)}`,
    );
    expect(said).toEqual({ available: true });
    const saved = await ask<{ workspaceSlugRenames: { newSlug: string }[] }>(person, 'PATCH /account/profile', {
      displayName,
    });
    // Saving a new name also moves the person's own workspace, and the answer lists the move.
    addresses.push(saved.said.workspaceSlugRenames[0]!.newSlug);
  }
  expect(addresses).toEqual(['user', 'user-2']);
});

test('an address is never the id of another workspace, nor the other way round', async () => {
  const make = (slug: string) => ask<{ id: string }>('ada', 'POST /workspaces', { name: 'Ours', slug });
  const { id } = (await make('acme')).said;
  // The first try uses the id of the new workspace as an address, the second the id of Chiara's.
  // Both must clash, or one string could mean two workspaces.
  expect([(await make(id)).code, (await make('ws-chiara')).code]).toEqual([409, 409]);
  // Two people may have the same name, however long.
  const displayName = 'Maximiliana Charlotte Wilhelmina of the Harbour';
  const slugs = [];
  for (const person of ['emil', 'chiara']) {
    const { said } = await ask<{ workspaceSlugRenames: { newSlug: string }[] }>(
      person,
      'PATCH /account/profile',
      {
        displayName,
      },
    );
    slugs.push(said.workspaceSlugRenames[0]!.newSlug);
  }
  // The full name would give 47 characters. The first is cut after a whole word, at 39. The second
  // is cut to 34 before “-2” is added, so the number isn't lost to the limit.
  expect(slugs).toEqual(['maximiliana-charlotte-wilhelmina-of-the', 'maximiliana-charlotte-wilhelmina-o-2']);
});

// Capitals and extra spaces don't matter, but the beginning of a name isn't enough. “Harbour” is
// by now the name and address of the workspace Ben made above.
test.each([
  ['Harbour Studio', 200],
  ['harbour  studio ', 200],
  ['Harbour', 200],
  ['Harbour Stud', 404],
])('whoever types “%s” to join asks to be let in: %i', async (handle, code) => {
  expect((await ask('emil', 'POST /workspaces/join-by-handle', { handle })).code).toBe(code);
});

test('whoever has named their own workspace keeps that name when they change their profile', async () => {
  const named = async (changes: object) => {
    await ask('emil', 'PATCH /account/profile', changes);
    // The empty change leaves the workspace as it is and is only a way to read its name.
    const { said } = await ask<{ name: string }>('emil', 'PATCH /workspaces/ws-emil', {});
    return said.name;
  };
  // Until somebody names it, the workspace takes its name from the first word of the person's.
  expect(await named({ displayName: 'Emile Sand' })).toBe("Emile's pages");
  await ask('emil', 'PATCH /workspaces/ws-emil', { name: 'The workshop' });
  expect(await named({ textSize: 'large' })).toBe('The workshop');
});

test('a copy holds the chosen folders; a deleted workspace is gone with its files', async () => {
  await ask('dana', 'POST /folders', { parentPath: 'quay', name: 'Salaries', accessScope: 'PRIVATE' });
  // “Nothing” is no folder of the workspace and drops out, so two states are expected below, not
  // three.
  const wanted = { folders: ['Spring fair', 'Nothing', 'Salaries'] };
  const started = await ask<CopyJob>('dana', `POST ${STUDIO}/clone`, wanted);
  const job = () => ask<CopyJob>('dana', `GET ${STUDIO}/clone/${started.said.id}`);
  // The copy goes on after its first answer, so the job is asked again and again until it is done.
  await expect.poll(async () => (await job()).said.view).toBe('done');
  // Ada owns the workspace, but the copy is Dana's, and only she may follow it.
  expect((await ask('ada', `GET ${STUDIO}/clone/${started.said.id}`)).code).toBe(404);
  const { workspace, folders } = (await job()).said;
  expect(folders.map(({ state }) => state)).toEqual(['done', 'done']);
  const { said } = await ask<{ myDrive: object[] }>('dana', `GET /workspaces/${workspace!.id}/folders`);
  expect(said.myDrive).toMatchObject([
    { name: 'Salaries', accessScope: 'PRIVATE' },
    { name: 'Spring fair', accessScope: 'OPEN' },
  ]);
  await ask('dana', 'DELETE /items/quay/Salaries');
  // A workspace's directory is named like its id without “ws-”.
  const place = join(folder, 'workspaces', workspace!.id.slice('ws-'.length));
  expect(existsSync(join(place, 'Spring fair/Plan/index.html'))).toBe(true);
  const hours = readFileSync(join(place, 'Spring fair/Opening hours/index.html'), 'utf8');
  // The copied page refers to its picture under the copy's own address, so it doesn't need the
  // original workspace.
  expect(hours).toContain(`/media/raw/${workspace!.slug}/Spring%20fair/media/quay.svg`);
  expect((await ask('dana', `DELETE /workspaces/${workspace!.id}`)).code).toBe(204);
  expect([existsSync(place), (await ask('dana', `GET /workspaces/${workspace!.id}/members`)).code]).toEqual([
    false,
    404,
  ]);
});

test('whoever deletes their account leaves their own files to nobody, also where others were let in', async () => {
  const file = 'POST /files/ben/Diary/index.html';
  expect((await ask('ben', file, { content: 'Hello' })).code).toBe(200);
  const link = 'http://localhost/app/ben/Diary/index.html';
  await ask('emil', 'POST /access-requests', { link, role: 'VIEWER' });
  const { said } = await ask<{ type: string; resourceId: string }[]>('ben', 'GET /notifications');
  const { resourceId } = said.find(({ type }) => type === 'access_request')!;
  const letIn = { role: 'VIEWER', scope: 'workspace' };
  // Emil becomes a member of Ben's workspace here. The files must go with the account although
  // somebody else still belongs.
  expect((await ask('ben', `POST /access-requests/${resourceId}/approve`, letIn)).code).toBe(200);
  const reads = async () => (await ask('emil', 'GET /files/ben/Diary/index.html')).code;
  expect(await reads()).toBe(200);
  expect((await ask('ben', 'DELETE /account')).code).toBe(200);
  expect([await reads(), existsSync(join(folder, 'workspaces/ben'))]).toEqual([404, false]);
});

test('nobody comes into the teams of somebody whose account is being deleted', async () => {
  const places: string[] = [];
  for (const slug of ['uno', 'due']) {
    const { said } = await ask<{ id: string }>('dana', 'POST /workspaces', { name: slug, slug });
    const place = join(folder, 'workspaces', said.id.slice('ws-'.length));
    places.push(place);
    await ask('dana', `POST /workspaces/${said.id}/invites`, { email: 'emil@lumivex.test', role: 'EDITOR' });
    for (const item of ['A', 'B']) mkdirSync(join(place, item));
    // 2000 files make the deletion last long enough for the requests below to arrive while it is
    // under way.
    for (let file = 0; file < 2000; file++) writeFileSync(join(place, 'B', `${file}.txt`), '');
  }
  // The last two mails are the two invitations, in the order of the workspaces.
  const tokens = mails.slice(-2).map((mail) => /invite\?token=(\w+)/.exec(mail)![1]);
  // Not awaited, since Emil has to accept while the account is being deleted.
  const gone = ask('dana', 'DELETE /account');
  // The first sign that the deletion has begun. It looks every millisecond, because a slower poll
  // could find everything gone already.
  await expect.poll(() => existsSync(join(places[0]!, 'A')), { interval: 1 }).toBe(false);
  const accepted = await Promise.all(tokens.map((token) => ask('emil', `POST /invites/${token}/accept`)));
  // Both invitations get 404: the one into the workspace that is being emptied and the one into
  // the other.
  expect([(await gone).code, ...accepted.map(({ code }) => code)]).toEqual([200, 404, 404]);
  expect(places.map((place) => existsSync(place))).toEqual([false, false]);
});
