// What somebody gets who asks by hand, past the screens, for what isn't theirs.
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { LocalPathError } from '#shared/files/local-key.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { keepNamedVersion } from '../../desktop/main/workspace/named-versions.ts';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';
import { pageIdOf } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { followedPrivacy, keepPrivate, makePrivate, privateFolderAt } from './private-folders.ts';
import { asSeen, SeenStore, type Sight } from './seen-store.ts';

/**
 * One temporary folder serves the whole run: the service keeps its data in it, and the tests that
 * need a store of their own put it in here too, so that a single removal at the end takes
 * everything along.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-borders-'));
const STUDIO = '/workspaces/ws-harbour';
let service: Service;
/**
 * Counts up through the whole run and is not set back. The tests share one running service and
 * leave things behind in it, so a name that came twice could meet an older folder or its remains
 * in the trash.
 */
let made = 0;
/**
 * Set within a test and read by a function in that test's table. The table is made before there is
 * an upload, so it can't hold the address itself.
 */
let upload: string;
/** Ada's alone, with a page in it. */
let own: string;
let diary: string;

// Started once for the whole run, so shares, roles and folders outlive the test that made them. A
// test that changes what others rely on, such as Emil's right to "Open day", has to change it
// back. Port 0 lets the system choose a free port, which is why requests go by the service's
// origin.
beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
});
// The service is closed first, so that it no longer works in the folder when that is removed.
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Sends a request as this person, with the route given as method and path in one string. It is
 * split at spaces and what follows a second one is dropped: "GET /files/harbour/Open day" would
 * ask for "/files/harbour/Open". Paths with spaces must therefore be encoded in the route, while
 * those in the body stay as they are.
 */
async function ask(person: string, route: string, body?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, 'Content-Type': 'application/json' };
  // Without a body, JSON.stringify gives undefined and nothing is sent, which matters because
  // fetch refuses a GET that has one.
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  // Read as text because a body can be read once and many answers here are pages, not JSON. What
  // doesn't begin with a bracket or brace gives null in "said", and so does an answer that is
  // itself null; the code and the text tell these apart.
  const text = await answer.text();
  return { code: answer.status, text, said: /^[[{]/.test(text) ? JSON.parse(text) : null };
}

/**
 * Looks past the service at the files themselves, since an answer that refuses something doesn't
 * prove that nothing was changed.
 */
const onDisk = (path: string) => join(folder, 'workspaces', path);
/**
 * Ada is the one who shares. A role of null takes the share back, which goes by PATCH instead of
 * POST.
 */
const share = (folderId: string, emailOrUserId: string, role: string | null) =>
  ask('ada', `${role ? 'POST' : 'PATCH'} ${STUDIO}/share`, { folderId, emailOrUserId, role });

// Each test gets a new private folder of Ada's with a page that has been saved twice. The second
// save leaves an earlier state in the versions, and "Second" is the content that must still be
// there when a restore has been refused.
beforeEach(async () => {
  const name = `Own ${++made}`;
  [own, diary] = [`harbour/${name}`, `harbour/${name}/Diary.html`];
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  await ask('ada', 'POST /files', { folderPath: own, fileName: 'Diary.html', content: '<p>First</p>' });
  await ask('ada', `POST /files/${encodeURI(diary)}`, { content: '<p>Second</p>' });
});

// Emil may see the shared page, but here its id stands in the query while the path names a page
// elsewhere. The right has to come from what is asked for, so the answer is 403.
test('a shared page that is only named in the question opens none of its neighbours', async () => {
  await share('harbour/Spring fair', 'emil@lumivex.test', 'VIEWER');
  const shared = `/api/v1/pages/${pageIdOf('harbour/Spring fair/Plan/index.html')}`;
  expect((await ask('emil', `GET /files/harbour/Open%20day/index.html?x=${shared}`)).code).toBe(403);
});

test('nobody takes, moves or deletes the folder of all chats, or the whole trash', async () => {
  // These two requests are there so that both folders exist: one opens the chats, the other puts
  // something into the trash. The check on the disk further down would fail without them.
  await ask('ada', 'GET /chat/threads?workspaceId=ws-harbour');
  await ask('ada', `DELETE /items/${encodeURI(diary)}`);
  for (const name of ['.chat', '.trash']) {
    const sourcePath = `harbour/${name}`;
    const codes = [
      await ask('ben', 'POST /files/transfer-folder', { sourcePath, destWorkspaceSlug: 'ben', mode: 'copy' }),
      await ask('ben', 'POST /files/copy-item', { sourcePath, destPath: 'harbour/Loot' }),
      await ask('ben', 'POST /items/rename', { path: sourcePath, newName: 'Loot' }),
      await ask('ben', `DELETE /items/${sourcePath}`),
    ].map(({ code }) => code);
    expect(codes).toEqual([404, 404, 404, 404]);
    const sent = { destWorkspaceId: 'ws-emil', sourcePaths: [sourcePath], mode: 'copy' };
    expect((await ask('ben', 'POST /folder-deliveries', sent)).code).toBe(403);
    // Looked up on the disk after the refusals, because one of the requests was a DELETE and
    // another a rename.
    expect(existsSync(onDisk(sourcePath))).toBe(true);
  }
});

test('the versions of a workspace name no closed page, and none goes back with the others', async () => {
  // The folder is named with an encoded slash at its end, while the next test leaves it out. Both
  // spellings have to be held to the same borders.
  const versions = '/workspaces/_/folders/harbour%2F/snapshots';
  const { said } = await ask('ada', `GET ${versions}`);
  // Ada's own list has to supply the id, as Ben's doesn't name the closed page. The last version
  // whose first changed file lies in this test's folder is taken, and Ben then tries to restore
  // exactly that one.
  const { id } = said.snapshots.findLast(({ changedFiles: [first] }: { changedFiles: { path: string }[] }) =>
    first!.path.startsWith(own),
  );
  expect((await ask('ben', `GET ${versions}`)).text).not.toContain(own);
  expect((await ask('ben', `POST ${versions}/${id}/restore`, { confirmed: true })).code).toBe(404);
  expect(readFileSync(onDisk(diary), 'utf8')).toContain('Second');
});

test('a version of the whole workspace shows nobody the pages of a private folder that has gone since', async () => {
  // A second store on the folder that the service is using, so that a named version can be kept
  // without a request. It is taken before the deletion: the version still holds the private folder
  // when the workspace no longer does.
  const store = new LocalStore(onDisk('harbour'), { moveToTrash: async () => {} });
  const { time } = (await keepNamedVersion(store, '', 'June'))!;
  await ask('ada', `DELETE /items/${encodeURI(own)}`);
  const versions = '/workspaces/_/folders/harbour/snapshots';
  const read = `GET ${versions}/${time}/file?path=${encodeURIComponent(diary)}`;
  const seen = async (who: string) => [
    (await ask(who, `GET ${versions}`)).text.includes(own),
    (await ask(who, read)).code,
  ];
  // For both people, first whether the list names the folder, then the code for reading its page
  // from the version. Ada still gets both; for Ben the folder isn't named and the page is 404,
  // although nothing is left at that path to be private.
  expect([await seen('ada'), await seen('ben')]).toEqual([
    [true, 200],
    [false, 404],
  ]);
});

test('who may read a private folder puts nothing into it, by whichever road', async () => {
  await share(own, 'ben', 'VIEWER');
  const sent = { sourcePath: 'ben/Class 7b', destWorkspaceSlug: 'harbour', destParentPath: own, mode: 'copy' };
  // The same request is sent twice with nothing but the role changed in between. The later 200
  // shows that the 403 came from the right and not from a mistake in what was sent.
  expect((await ask('ben', 'POST /files/transfer-folder', sent)).code).toBe(403);
  await share(own, 'ben', 'EDITOR');
  expect((await ask('ben', 'POST /files/transfer-folder', sent)).code).toBe(200);
});

test.each(['chiara', 'emil'])(
  '%s has pages changed by Vyr, and words while writing, where they may write, and nowhere else',
  async (who) => {
    const fair = 'harbour/Spring fair';
    const edit = { pagePath: `${fair}/Plan/index.html`, prompt: 'Make it shorter' };
    const begin = () => ask(who, 'POST /ai/page-edit-inline/device/begin', edit);
    const answer = () => ask(who, 'POST /ai/gen/draft', { folderPath: fair, answer: { approve: true } });
    const words = () => ask(who, 'POST /ai/doc-autocomplete/context', { pagePath: edit.pagePath });
    // Asked before the share exists, but looked at only after it has been taken back again. If the
    // expectations came earlier, a failing one would end the test with the right still given, and
    // later tests would start from that.
    const before = [await begin(), await answer(), await words()];
    await share(fair, who, 'EDITOR');
    const { code, said } = await begin();
    const builds = await answer();
    const helped = await words();
    const state = await ask(who, `GET /ai/page-edit-inline/${said.jobId}`);
    const stopped = await ask(who, `POST /ai/page-edit-inline/${said.jobId}/stop`);
    await share(fair, who, null);
    expect(before.map((one) => one.code)).toEqual([403, 403, 403]);
    expect(helped.code).toBe(200);
    expect([code, builds.code, state.said.status, stopped.said]).toEqual([200, 200, 'running', { ok: true }]);
  },
);

test('Vyr writes nothing more for somebody whose right to the page has been taken back meanwhile', async () => {
  const fair = 'harbour/Spring fair';
  const edit = { pagePath: `${fair}/Plan/index.html`, prompt: 'Make it shorter' };
  const before = readFileSync(onDisk(edit.pagePath), 'utf8');
  await share(fair, 'emil@lumivex.test', 'EDITOR');
  const { said } = await ask('emil', 'POST /ai/page-edit-inline/device/begin', edit);
  const step = async (name: string, body = {}) =>
    (await ask('emil', `POST /ai/page-edit-inline/device/${said.jobId}/${name}`, body)).code;
  // Shows that the job is alive and takes steps from Emil, so that the 404s below can be put down
  // to the share that is taken back next.
  expect(await step('progress')).toBe(200);
  await share(fair, 'emil@lumivex.test', null);
  // A complete reply in the form of a fenced page, with a changed heading. The page needs an h1
  // for this: without one the reply would equal what is on the disk, and the comparison below
  // couldn't tell a refused reply from an accepted one.
  const reply = `\`\`\`html\n${before.replace('</h1>', ' by Emil</h1>')}\n\`\`\``;
  // The steps are awaited in this order, so the finish is tried first, while the job has not yet
  // been asked about since the right was lost.
  expect([await step('finish', { reply }), await step('progress')]).toEqual([404, 404]);
  expect(readFileSync(onDisk(edit.pagePath), 'utf8')).toBe(before);
  expect((await ask('emil', `GET /ai/page-edit-inline/${said.jobId}`)).said.status).toBe('failed');
  expect((await ask('ben', `POST /ai/page-edit-inline/${said.jobId}/stop`)).said).toEqual({ ok: true });
});

test('what a chat has made is saved where its person may write', async () => {
  const { said } = await ask('ada', 'GET /chat/threads?workspaceId=ws-harbour');
  const threads: { id: string }[] = said.threads;
  const read = await Promise.all(threads.map(({ id }) => ask('ada', `GET /chat/threads/${id}`)));
  // Takes the first artifact id from the text of Ada's threads, wherever in them it stands. The
  // sample chats must hold at least one, or the test ends here with an error.
  const artifact = /"(la[\da-f]{24})"/.exec(read.map(({ text }) => text).join())![1];
  const destPath = 'harbour/Ben’s';
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: 'Ben’s', accessScope: 'PRIVATE' });
  // The step can be given with a slash at its end, as both spellings of the route have to ask for
  // the same right.
  const save = async (folderPath = destPath, step = 'save') =>
    (await ask('ada', `POST /chat/artifacts/${artifact}/${step}`, { destPath: folderPath })).code;
  const give = (role: string) =>
    ask('ben', `POST ${STUDIO}/share`, { folderId: destPath, emailOrUserId: 'ada', role });
  await give('VIEWER');
  expect([await save(), await save(destPath, 'save/')]).toEqual([400, 400]);
  // Somebody else runs the studio for a while, and lets Ada read there.
  await ask('ada', `PATCH ${STUDIO}/members/dana`, { role: 'OWNER' });
  // Dana has to be an owner by now: once Ada is a viewer, it is Dana who gives her back her role.
  // That happens before the two answers are compared, so a failed comparison doesn't leave Ada a
  // viewer for the tests that follow.
  await ask('dana', `PATCH ${STUDIO}/members/ada`, { role: 'VIEWER' });
  const asReader = [await save('harbour'), await save('harbour', 'save/')];
  await ask('dana', `PATCH ${STUDIO}/members/ada`, { role: 'OWNER' });
  expect(asReader).toEqual([404, 404]);
  await give('EDITOR');
  expect(await save()).toBe(200);
});

test('who may write in a private folder gives its pages to no class, and so to nobody on the web', async () => {
  await share(own, 'ben', 'EDITOR');
  const pageId = pageIdOf(diary);
  const { said } = await ask('ada', 'POST /classes', { pageId, name: 'Evening', names: ['Mia'] });
  const given = { classId: said.id, pageId, publishIfNeeded: true };
  // Ben may write in the folder, yet giving the page to a class could publish it. Ada's identical
  // request succeeds on the next line, so the class and the page in it are valid and the refusal
  // is about Ben.
  expect((await ask('ben', 'POST /assignments', given)).code).toBe(403);
  expect((await ask('ada', 'POST /assignments', given)).code).toBe(200);
});

test('the answers of a page that was made private are out of everybody else’s hands', async () => {
  const form = { pagePath: diary, formId: 'wish', title: 'Wishes', fields: [{ name: 'wish' }] };
  await ask('ada', 'POST /form-keys', form);
  // Looked up as Ada, by the page that the dataset came from. It is read again after Ben's
  // attempts: still finding it there under "Wishes" shows that neither the rename nor the deletion
  // took effect.
  const listed = async () =>
    (await ask('ada', 'GET /datasets?workspaceId=ws-harbour')).said.find(
      ({ createdFromPageId }: { createdFromPageId?: string }) => createdFromPageId === pageIdOf(diary),
    );
  const dataset = `/datasets/${(await listed()).id}`;
  expect((await ask('ben', `PATCH ${dataset}`, { name: 'Mine' })).code).toBe(404);
  expect((await ask('ben', `DELETE ${dataset}`)).code).toBe(404);
  expect(await listed()).toMatchObject({ name: 'Wishes' });
});

test('whoever has a private folder without its answers reads none of them, by whichever road', async () => {
  // The title carries the folder's path, which is new for each test. Finding that path in a list's
  // text is thus enough to know that this dataset was shown.
  const form = { pagePath: diary, formId: 'wish', title: `Wishes of ${own}`, fields: [{ name: 'wish' }] };
  const { writeKey } = (await ask('ada', 'POST /form-keys', form)).said;
  await ask('ada', `POST /ds/${writeKey}`, { data: { responses: { wish: 'More light' } } });
  const answers = `GET /pages/${pageIdOf(diary)}/responses`;
  const roads = ['/datasets', '/datasets/hub', '/datasets/overview'].map(
    (path) => `GET ${path}?workspaceId=ws-harbour`,
  );
  const all = `GET /workspaces/ws-harbour/responses?limit=200&includeTest=true`;
  // Five results in a fixed order: the page's own answers, the three lists of datasets, and the
  // answers of the whole workspace. Ben is an editor in both rounds and only includeResponses
  // differs, so they must turn from false to true together.
  const reads = async () => [
    (await ask('ben', answers)).code === 200,
    ...(await Promise.all(roads.map(async (road) => (await ask('ben', road)).text.includes(own)))),
    (await ask('ben', all)).text.includes('More light'),
  ];
  const give = (includeResponses: boolean) =>
    ask('ada', `POST ${STUDIO}/share`, {
      folderId: own,
      emailOrUserId: 'ben',
      role: 'EDITOR',
      includeResponses,
    });
  await give(false);
  expect(await reads()).toEqual([false, false, false, false, false]);
  await give(true);
  expect(await reads()).toEqual([true, true, true, true, true]);
});

test('the forms of a workspace are listed also when a deleted one lay where a private folder is now', async () => {
  // The workspace's part is cut off because a new folder is named apart from its parent:
  // "harbour/Own 7 open" becomes "Own 7 open".
  const [open, name] = [`${own} open`, `${own} open`.slice('harbour/'.length)];
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name });
  const form = { pagePath: `${open}/Form.html`, formId: 'f', title: name, fields: [{ name: 'f' }] };
  await ask('ben', 'POST /files', { folderPath: open, fileName: 'Form.html', content: '<form>' });
  await ask('ben', 'POST /form-keys', form);
  await ask('ben', `DELETE /items/${encodeURI(open)}`);
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  const { code, text } = await ask('ben', 'GET /datasets/hub?workspaceId=ws-harbour');
  expect([code, text.includes(name)]).toEqual([200, true]);
});

test('an upload that was begun ends with the right to it', async () => {
  const place = 'harbour/Open day';
  await share(place, 'emil@lumivex.test', 'EDITOR');
  const file = { destPath: place, fileName: 'Late.txt', totalSize: 2 };
  // Both uploads are begun while Emil may write. The later steps don't name the folder, so the
  // service has to remember where each went and look up Emil's role there anew: the first may end,
  // the second comes after the share is gone and gets 404.
  const begin = async () => `/uploads/${(await ask('emil', 'POST /uploads/init', file)).said.uploadId}`;
  const [first, second] = [await begin(), await begin()];
  // "Hi" is two bytes, which is the totalSize that was announced. Both uploads are complete in
  // content before the share is taken back, so the second one fails for want of the right and not
  // for want of data.
  const piece = { chunkIndex: 0, data: btoa('Hi') };
  for (const upload of [first, second]) await ask('emil', `POST ${upload}/chunk`, piece);
  expect((await ask('emil', `POST ${first}/complete`, {})).code).toBe(200);
  await share(place, 'emil@lumivex.test', null);
  expect((await ask('emil', `POST ${second}/complete`, {})).code).toBe(404);
});

test('an upload doesn’t follow its folder to where its sender may not write', async () => {
  const place = `${own} of all`;
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: place.slice('harbour/'.length) });
  await ask('ben', 'POST /folders', { parentPath: place, name: 'Inbox' });
  await share(place, 'emil@lumivex.test', 'EDITOR');
  // With a size of 0 no piece has to be sent, so each upload can be ended at once after the folder
  // has moved.
  const file = { destPath: `${place}/Inbox`, fileName: 'Late.txt', totalSize: 0 };
  const begin = async (who: string) => `/uploads/${(await ask(who, 'POST /uploads/init', file)).said.uploadId}`;
  const uploads: Record<string, string> = { ben: await begin('ben'), emil: await begin('emil') };
  // Ben names his workspace, too.
  const end = async (who: string) => (await ask(who, `POST ${uploads[who]}/complete`, { path: place })).code;
  const put = (from: string, to: string) =>
    ask('ada', 'POST /items/move', { sourcePath: `${from}/Inbox`, destinationFolder: to });
  await put(place, 'harbour/Open day');
  // The upload follows Inbox to "Open day", where Emil has no share; the one he has is on the
  // folder that Inbox left. This relies on the test before having taken back his right to "Open
  // day".
  expect(await end('emil')).toBe(404);
  await put('harbour/Open day', own);
  // Ben could write at both earlier places, but now Inbox lies in Ada's private folder. The path
  // in his request still names the old place and must not count, and the file must not have been
  // written before the refusal.
  expect([await end('ben'), existsSync(onDisk(`${own}/Inbox/Late.txt`))]).toEqual([404, false]);
});

test('what somebody makes in a folder doesn’t follow it to where they may not write', async () => {
  const store = new SeenStore(join(folder, `moved-${++made}`), { placeInTrash: (rel) => `.trash/${rel}` });
  const told = Promise.withResolvers<void>();
  // Holds the move open: the store waits for this belonging, which isn't done until the promise is
  // resolved. In between, the folder is already at its new place on the disk while the move has
  // not ended, and that is the moment under test.
  store.belongings.add({ name: 'people', moved: () => told.promise, replaced() {} });
  await store.createFolder('', 'Own');
  await store.createFolder('', 'Plans');
  const moving = store.move('Plans', 'Own');
  await expect.poll(() => store.exists('Own/Plans')).toBe(true);
  const sight = {
    person: 'ben',
    shareAt: () => ({ isGuest: false, within: undefined }),
    isClosed: () => false,
    rightsAt: () => null,
  };
  const make = (mayWrite: Sight['mayWrite'], name: string) =>
    asSeen({ ...sight, mayWrite }, () => store.createFile('Plans', name));
  // Both ask for a file in "Plans", which has become "Own/Plans". Whoever may write there is led
  // along to the new place; whoever may not gets the file at the old name, in a folder apart from
  // the one that moved.
  expect((await make(() => true, 'Hers.html')).rel).toBe('Own/Plans/Hers.html');
  expect((await make((_, rel) => !rel.startsWith('Own'), 'His.html')).rel).toBe('Plans/His.html');
  // Must come before the wait for the move, which would otherwise not end.
  told.resolve();
  await moving;
});

test.each(['Inbox', 'Note.html'])(
  'a colleague’s link to %s leads nobody into the private folder that it is in by now',
  async (name) => {
    const [before, now] = [`harbour/Open day/${name}`, `${own}/${name}`];
    // The route, then the names of the two fields that hold the item's name and its parent. For
    // "Inbox" the body becomes { name: 'Inbox', parentPath: 'harbour/Open day' }.
    const make = name.includes('.')
      ? ['POST /files', 'fileName', 'folderPath']
      : ['POST /folders', 'name', 'parentPath'];
    await ask('ada', make[0]!, { [make[1]!]: name, [make[2]!]: 'harbour/Open day' });
    const open = async (who: string, { url }: { url: string }) =>
      (await ask(who, `POST /share-links/${url.split('/s/')[1]}/open`, {})).code;
    const theirs = (await ask('ben', 'POST /share-links', { path: before, role: 'EDITOR' })).said;
    if (name.includes('.')) expect(await open('emil', theirs)).toBe(200);
    const put = (from: string, to: string) =>
      ask('ada', 'POST /items/move', { sourcePath: from, destinationFolder: to });
    await put(before, own);
    // The link answers 410 even to Ben, who made it. Emil had opened the page's link earlier, and
    // the reads below show that this leaves him no way in either.
    expect([await open('ben', theirs), await open('dana', theirs)]).toEqual([410, 410]);
    const reads = async (who: string) =>
      (await ask(who, `GET /${name.includes('.') ? 'files' : 'dirs'}/${encodeURI(now)}`)).code === 200;
    expect([await reads('ben'), await reads('emil')]).toEqual([false, false]);
    // Ada has one of her own there.
    expect((await ask('ada', `GET /share-links?path=${encodeURIComponent(now)}`)).said).toBe(null);
    const hers = (await ask('ada', 'POST /share-links', { path: now, role: 'VIEWER' })).said;
    expect([await open('ben', hers), await reads('ben')]).toEqual([200, true]);
    await put(now, 'harbour/Open day');
    // Back in the open folder, Ben's link works again under its old address. The private folder
    // had put it out of use without ending it.
    expect(await open('emil', theirs)).toBe(200);
  },
);

// The requests are functions because the table is made before the first test runs, when the
// folder, the page and the upload have no values yet.
test.each([
  ['an upload that had begun', async () => ask('ada', `POST ${upload}/complete`, {}), 'Late.txt'],
  ['a new page', () => ask('ada', 'POST /files', { folderPath: own, fileName: 'Late.txt' }), 'Late.txt'],
  ['a save', () => ask('ada', `POST /files/${encodeURI(diary)}`, { content: 'More' }), 'Diary.html'],
  ['a synced folder', () => ask('ada', `POST /files/${encodeURI(own)}/.folder`, { content: '' }), ''],
  ['a folder in it', () => ask('ada', 'POST /folders', { parentPath: own, name: 'Deep' }), 'Deep'],
])('%s that arrives after its private folder was deleted opens to nobody', async (_what, arrive, name) => {
  // Once with the deleted folder still in the trash and once with the trash emptied, so privacy
  // may not depend on finding the old folder there. The second round deletes what arrived in the
  // first.
  for (const isEmptied of [false, true]) {
    const file = { destPath: own, fileName: 'Late.txt', totalSize: 0 };
    upload = `/uploads/${(await ask('ada', 'POST /uploads/init', file)).said.uploadId}`;
    await ask('ada', `DELETE /items/${encodeURI(own)}`);
    if (isEmptied) await ask('ada', 'POST /trash/empty/harbour');
    expect((await arrive()).code).toBe(200);
    expect(existsSync(onDisk(`${own}/${name}`))).toBe(true);
    const seen = async (who: string) =>
      (await ask(who, `GET ${STUDIO}/folders`)).said.myDrive.some(
        ({ slug }: { slug: string }) => `harbour/${slug}` === own,
      );
    // The flag stands on both sides so that a failure tells which round it was.
    expect([isEmptied, await seen('ada'), await seen('ben')]).toEqual([isEmptied, true, false]);
  }
});

test('a folder that a colleague uploads is open to all, though somebody’s private one had its name', async () => {
  const [shared, other] = [own, `${own} 2`];
  await share(shared, 'ben', 'EDITOR');
  await ask('ada', 'POST /files/copy-item', { sourcePath: own, destPath: other });
  // Ada deletes the folder, and Ben brings it back merely by saving a page into it, without making
  // a folder. Where it had been shared with him it stays private, hence 404 for Chiara; the copy
  // wasn't shared with him, so his upload makes an ordinary open folder and she gets 200.
  const seenBy = async (path: string, who: string) => {
    await ask('ada', `DELETE /items/${encodeURI(path)}`);
    expect((await ask('ben', 'POST /files', { folderPath: path, fileName: 'Ours.html' })).code).toBe(200);
    return (await ask(who, `GET /files/${encodeURI(path)}/Ours.html`)).code;
  };
  // Of the one that was shared with him he may not have heard yet that it is gone.
  expect([await seenBy(shared, 'chiara'), await seenBy(other, 'chiara')]).toEqual([404, 200]);
});

test('a folder that somebody makes under the name of a deleted private one is what they want it to be', async () => {
  await ask('ada', `DELETE /items/${encodeURI(own)}`);
  // Made expressly and without a scope, unlike the folder in the test before, which came about
  // through a file. What Ben asks for here decides, so Chiara can read it.
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name: own.slice('harbour/'.length) });
  await ask('ben', 'POST /files', { folderPath: own, fileName: 'Ours.html', content: 'Ours' });
  const ours = `${encodeURI(own)}/Ours.html`;
  expect((await ask('chiara', `GET /files/${ours}`)).code).toBe(200);
  // Deleted, it isn't taken for the private one.
  const { said } = await ask('ben', `DELETE /items/${encodeURI(own)}`);
  const sent = { trashKey: said.trashKey, originalPath: own };
  expect((await ask('ben', 'POST /media/trash/restore', sent)).said).toMatchObject({ restoredTo: own });
  expect((await ask('chiara', `GET /files/${ours}`)).code).toBe(200);
});

test('a copy of a private folder is private from its first file on, whatever name it gets', async () => {
  const to = `${own} copy`;
  const copy = (sourcePath: string) =>
    ask('ada', 'POST /files/copy-item', { sourcePath, destPath: to, ensureUnique: true });
  expect((await copy(own)).said).toMatchObject({ destPath: to });
  // The second copy finds its name taken and gets another. Its privacy has to go to the name it
  // ends up with, not to the one that was asked for.
  expect((await copy(own)).said).toMatchObject({ destPath: `${to} (2)` });
  const read = async (who: string, path: string) =>
    (await ask(who, `GET /files/${encodeURI(path)}/Diary.html`)).code;
  for (const path of [to, `${to} (2)`])
    expect([await read('ada', path), await read('ben', path)]).toEqual([200, 404]);
});

test('who moves a folder back to the top that was private once is told that it stays open', async () => {
  const move = async (sourcePath: string, destinationFolder: string) =>
    (await ask('ada', 'POST /items/move', { sourcePath, destinationFolder })).said;
  const name = own.slice('harbour/'.length);
  const inside = `harbour/Open day/${name}`;
  expect(await move(own, 'harbour/Open day')).toEqual({ success: true, newPath: inside });
  await ask('ben', 'POST /items/rename', { path: inside, newName: `${name} 2` });
  // The folder lost its privacy by moving into an open one, and Ben's rename there doesn't make
  // that forgotten. Ada is told once: after this it counts as an open folder, so the second round
  // trip below answers without staysOpen.
  expect(await move(`${inside} 2`, 'harbour')).toEqual({ success: true, newPath: `${own} 2`, staysOpen: true });
  await move(`${own} 2`, 'harbour/Open day');
  expect(await move(`${inside} 2`, 'harbour')).toEqual({ success: true, newPath: `${own} 2` });
});

test.each(['OPEN', 'PRIVATE'])(
  'what is deleted of a new folder (%s) is not of the private one that had its name before',
  async (accessScope) => {
    const name = own.slice('harbour/'.length);
    await ask('ada', 'POST /items/rename', { path: own, newName: `${name} 2` });
    await ask('ben', 'POST /folders', { parentPath: 'harbour', name, accessScope });
    await ask('ben', 'POST /files', { folderPath: own, fileName: 'Ours.html', content: 'Ours' });
    const { said } = await ask('ben', `DELETE /items/${encodeURI(own)}/Ours.html`);
    const read = async (who: string) => (await ask(who, `GET /files/${encodeURI(said.trashKey)}`)).code;
    // Ada's earlier folder of this name has been renamed, so her right to it must not reach into
    // Ben's trash. She reads the page when his folder is open and gets 404 when it is private; he
    // reads it in both cases.
    expect([await read('ada'), await read('ben')]).toEqual([accessScope === 'OPEN' ? 200 : 404, 200]);
    const sent = { trashKey: said.trashKey, originalPath: `${own}/Ours.html` };
    expect((await ask('ben', 'POST /media/trash/restore', sent)).said).toMatchObject({
      restoredTo: `${own}/Ours.html`,
    });
  },
);

test('what was deleted of an open folder stays everybody’s when a private one gets its name', async () => {
  const [open, name] = [`${own} open`, `${own} open`.slice('harbour/'.length)];
  await ask('ben', 'POST /folders', { parentPath: 'harbour', name });
  await ask('ben', 'POST /files', { folderPath: open, fileName: 'Ours.html', content: 'Ours' });
  const { said } = await ask('ben', `DELETE /items/${encodeURI(open)}`);
  // The private folder takes the name only after the open one has gone to the trash. If the
  // trashed page were judged by who has its old path now, Ben would be shut out of it.
  await ask('ada', 'POST /items/rename', { path: own, newName: name });
  expect((await ask('ben', `GET /files/${encodeURI(said.trashKey)}/Ours.html`)).code).toBe(200);
});

test.each(['Open day', 'a private folder'])(
  'what was deleted of a private folder opens to nobody when the folder moves into %s',
  async (around) => {
    const destinationFolder = `harbour/${around}`;
    await ask('ada', 'POST /folders', { parentPath: 'harbour', name: around, accessScope: 'PRIVATE' });
    const { trashKey } = (await ask('ada', `DELETE /items/${encodeURI(diary)}`)).said;
    const { newPath } = (await ask('ada', 'POST /items/move', { sourcePath: own, destinationFolder })).said;
    const read = async (path: string) =>
      Promise.all(['ada', 'ben'].map(async (who) => (await ask(who, `GET /files/${encodeURI(path)}`)).code));
    expect(await read(trashKey)).toEqual([200, 404]);
    const sent = { trashKey, originalPath: diary };
    const { restoredTo } = (await ask('ada', 'POST /media/trash/restore', sent)).said;
    // In "Open day" the moved folder is no longer private, so the page goes back to its old path
    // instead of following. Within the other private folder it does follow, to "harbour/a private
    // folder/Own 7/Diary.html" for a folder "Own 7". Ben gets 404 either way.
    expect(restoredTo).toBe(around === 'Open day' ? diary : `${newPath}/Diary.html`);
    expect(await read(restoredTo)).toEqual([200, 404]);
  },
);

test('a copy that comes too late for its name leaves it to the private folder that has it', async () => {
  const store = new LocalStore(mkdtempSync(join(folder, 'late-')), { moveToTrash: async () => {} });
  // Nothing but the store is filled in, so the functions called with this workspace must get by
  // without its other fields.
  const workspace = { store } as Workspace;
  // Ben's folder takes the name while Ada's copy is under way, and then the copy fails. Clearing
  // up after the failure may take back Ada's claim alone: were the entry for "Plans" simply
  // removed, Ben's folder would be open.
  const copying = makePrivate(workspace, 'Plans', 'ada', async () => {
    keepPrivate(workspace, 'Plans', 'ben');
    throw new LocalPathError('taken');
  });
  await expect(copying).rejects.toThrow('taken');
  expect(privateFolderAt(workspace, 'Plans')).toMatchObject({ by: 'ben' });
});

test('a private folder that swaps its name with an open one is never open, nor is the other one ever private', async () => {
  const store = new LocalStore(mkdtempSync(join(folder, 'swap-')), { moveToTrash: async () => {} });
  const workspace = { store } as Workspace;
  for (const name of ['Hers', 'Plans']) await store.createFolder('', name);
  keepPrivate(workspace, 'Hers', 'ada');
  const told = Promise.withResolvers<void>();
  const slow = { name: 'slow', moved() {}, replaced: () => told.promise };
  // The second belonging keeps each rename from ending until the promise is resolved. Three
  // renames are thus unfinished at once, and the keepers can be asked for in between.
  store.belongings.add(followedPrivacy(workspace), slow);
  const keepers = (...names: string[]) => names.map((name) => privateFolderAt(workspace, name)?.by);
  const renaming: Promise<string>[] = [];
  // Doesn't wait for the rename, which can't end yet, but for the new name to be on the disk. The
  // next rename may then use the name that has become free.
  const begin = async (from: string, to: string) => {
    renaming.push(store.rename(from, to));
    await expect.poll(() => store.exists(to)).toBe(true);
  };
  await begin('Hers', 'Own');
  await begin('Plans', 'Hers');
  expect(keepers('Hers', 'Own')).toEqual([undefined, 'ada']);
  await begin('Own', 'Plans');
  expect(keepers('Hers', 'Plans')).toEqual([undefined, 'ada']);
  told.resolve();
  await Promise.all(renaming);
  // Asked again after the late ends of the three renames. None of them may carry the privacy on by
  // names that have meanwhile passed to another folder.
  expect(keepers('Hers', 'Plans')).toEqual([undefined, 'ada']);
});

test('a page is found by its id also when its old place is somebody’s private folder by now', async () => {
  const [place, name] = [`${own} open`, `${own} open`.slice('harbour/'.length)];
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name });
  await ask('ada', 'POST /files', { folderPath: place, fileName: 'Plan.html', content: 'Plan' });
  const query = `filePath=${encodeURIComponent(`${place}/Plan.html`)}`;
  const { lastingId } = (await ask('ben', `GET /pages/resolve?${query}`)).said;
  await ask('ada', 'POST /items/rename', { path: place, newName: `${name} 2` });
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  // The old path now lies in Ada's private folder, which Ben can't see. The id has to lead by
  // where the page is today, and must not be refused for where it was.
  expect((await ask('ben', `GET /pages/${lastingId}`)).said).toMatchObject({
    filePath: `${place} 2/Plan.html`,
  });
});
