// Datasets are listed under lasting ids, renamed, shared and deleted by those who work in their workspace.
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { CollectingPage, DatasetSummary } from '#shared/responses/dataset-summary.ts';
import type { DatasetMembers } from '#shared/service/datasets.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

/**
 * Checks by way of the API who may list, read, share and change datasets, with one service made
 * for all the tests. `ask` sends a call as a given person, so each check rests on what that person
 * gets back. Most tests follow one course: register a form, find its lasting id in the listing by
 * its title, close it to all but some people, then compare what several people see. The last test
 * takes ben out of ws-harbour, where those before it count on him, so it has to stay last while
 * they share the service.
 */
const service = testService();

/**
 * `route` is method and path with one blank between them, such as 'GET /datasets'. What follows a
 * second blank would be lost, so paths with blanks have to be encoded. An answer without a body
 * becomes null, as `JSON.parse` fails on empty text.
 */
async function ask(person: string, route: string, body?: object) {
  const [method, path] = route.split(' ');
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  const text = await answer.text();
  return { status: answer.status, body: text ? JSON.parse(text) : null };
}

test('a new dataset is shared with a reader of the workspace, and ends with all that it holds', async () => {
  const wish = {
    name: ' Lending list ',
    workspaceId: 'ws-harbour',
    createdFromPageId: pageIdOf('harbour/Open day/index.html'),
  };
  // Chiara belongs to the workspace but doesn't work in it, which making a dataset asks for.
  expect((await ask('chiara', 'POST /datasets', wish)).status).toBe(403);
  const { id } = (await ask('ben', 'POST /datasets', wish)).body;
  const listed = async (person: string): Promise<DatasetSummary | undefined> =>
    (await ask(person, 'GET /datasets')).body.find((one: DatasetSummary) => one.id === id);
  expect(await listed('ben')).toMatchObject({ name: 'Lending list', rawViewPageId: wish.createdFromPageId });
  expect(await listed('chiara')).toBeUndefined();

  const route = `/datasets/${id}`;
  // The message is checked along with the status, because a dataset that can't be found gives a
  // 404, too.
  const unknown = await ask('ben', `POST ${route}/members`, { email: 'nobody@example.com', role: 'READER' });
  expect(unknown).toMatchObject({ status: 404, body: { message: expect.stringContaining('address') } });
  // Capitals and a blank at the end of the address must not keep chiara from being found.
  await ask('ben', `POST ${route}/members`, { email: 'Chiara@lumivex.test ', role: 'READER' });
  expect((await listed('chiara'))?.name).toBe('Lending list');
  // It is 403 and not 404: she has been added and sees the dataset, but as she doesn't work in the
  // workspace she can't decide about it.
  expect((await ask('chiara', `GET ${route}/members`)).status).toBe(403);
  await ask('ben', `PATCH ${route}/members/chiara`, { role: 'EDITOR' });
  await ask('ben', `PATCH ${route}/access-scope`, { accessScope: 'MEMBERS' });
  const shared: DatasetMembers = (await ask('ben', `GET ${route}/members`)).body;
  // Ben doesn’t shut himself out.
  const all = ['chiara', 'ben'].map((userId) => ({ userId, role: 'EDITOR' }));
  // The order counts here. Chiara was added first, and ben got his role only when he closed the
  // dataset, as he doesn't run the workspace.
  expect(shared).toMatchObject({ accessScope: 'MEMBERS', members: all });

  await ask('ben', `PATCH ${route}`, { name: 'Lent things' });
  expect((await listed('ben'))?.name).toBe('Lent things');
  await ask('ben', `DELETE ${route}`);
  expect(await listed('ben')).toBeUndefined();
  // Ada runs the workspace and no dataset is closed to her, so her 404 shows that it is really
  // gone.
  expect((await ask('ada', `DELETE ${route}`)).status).toBe(404);
});

test('the answers to a form are read by nobody else once its dataset is for some people alone', async () => {
  const pagePath = 'harbour/Open day/index.html';
  const form = { pagePath, formId: 'pay', title: 'What we earn', fields: [{ name: 'pay' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  await ask('chiara', `POST /ds/${writeKey}`, { data: { responses: { pay: 'threepence' } } });
  const { body } = await ask('dana', 'GET /datasets?workspaceId=ws-harbour');
  // The routes for sharing take the lasting id, which the listing gives; the form is recognised by
  // its title.
  const { id } = body.find(({ name }: DatasetSummary) => name === form.title);
  // Searches the whole body for the answer's own word, so a refusal and a list without that answer
  // both give false.
  const reads = async (person: string) => {
    const answers = `GET /pages/${encodeURIComponent(pageIdOf(pagePath))}/responses`;
    return JSON.stringify((await ask(person, answers)).body).includes('threepence');
  };
  // The folder tree tells of answers as well, by their number, which has to leave out those that
  // the person may not read.
  const counts = async (person: string) => {
    const { tree } = (await ask(person, 'POST /folders/import', { path: 'harbour/Open day' })).body;
    return tree.find(({ path }: TreeNode) => path === pagePath).responseCount;
  };
  const all = await counts('ben');
  expect(await reads('ben')).toBe(true);
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  // Ben works in the workspace but wasn't added. Dana closed the dataset and isn't shut out by it,
  // and ada runs the workspace.
  expect([await reads('ben'), await reads('dana'), await reads('ada')]).toEqual([false, true, true]);
  // Only chiara's one answer drops out of ben's count. Whatever else the page has collected still
  // counts, hence `all - 1` and not a fixed number.
  expect([await counts('ben'), await counts('dana')]).toEqual([all - 1, all]);
  await ask('dana', `POST /datasets/${id}/members`, { userId: 'ben', role: 'READER' });
  expect(await reads('ben')).toBe(true);
});

test('a page that shows answers shows them to nobody else once they are for some people alone', async () => {
  const pagePath = 'harbour/Tips.html';
  await ask('dana', 'POST /files', { folderPath: 'harbour', fileName: 'Tips.html', content: '<p>Tips</p>' });
  const form = { pagePath, formId: 'tips', title: 'Tips', fields: [{ name: 'sum' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  // The page can be written in full only now, as its content names the key that the form has just
  // been given.
  await ask('dana', `POST /files/${pagePath}`, { content: `<p data-key="${writeKey}">Tips</p>` });
  const { body } = await ask('dana', 'GET /datasets?workspaceId=ws-harbour');
  const { id } = body.find(({ name }: DatasetSummary) => name === form.title);
  const read = async (person: string) => (await ask(person, `GET /ds/${writeKey}`)).status;
  // The overview names pages that collect, which would give away a closed one even if its answers
  // were refused.
  const lists = async (person: string) =>
    (await ask(person, 'GET /datasets/overview')).body.some(({ page }: CollectingPage) => page === pagePath);
  expect([await read('ben'), await read('dana')]).toEqual([200, 200]);
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  expect([await read('ben'), await read('dana')]).toEqual([403, 200]);
  expect([await lists('ben'), await lists('dana')]).toEqual([false, true]);
});

test('the answers to the copy of a form are for the same people alone as the form’s own', async () => {
  const pagePath = 'harbour/Pay.html';
  await ask('dana', 'POST /files', { folderPath: 'harbour', fileName: 'Pay.html', content: '<p>Pay</p>' });
  const form = { pagePath, formId: 'pay', title: 'Pay in June', fields: [{ name: 'pay' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  // The page has to hold the form's key, as that is what ties the form in the markup to its
  // dataset and what a copy has to replace.
  const content = `<form><button data-lx-write-target="${writeKey}">Send</button></form>`;
  await ask('dana', `POST /files/${pagePath}`, { content });
  // A copy keeps the title, so the number of matches tells how many of the original and its copies
  // a person sees.
  const listed = async (person: string): Promise<DatasetSummary[]> => {
    const { body } = await ask(person, 'GET /datasets?workspaceId=ws-harbour');
    return body.filter(({ name }: DatasetSummary) => name === form.title);
  };
  const [first] = await listed('dana');
  await ask('dana', `PATCH /datasets/${first!.id}/access-scope`, { accessScope: 'MEMBERS' });
  await ask('dana', 'POST /files/copy-item', { sourcePath: pagePath, destPath: 'harbour/Pay 2.html' });
  // Dana sees the original and its copy. Ben would see the copy if it had begun with the default
  // scope, 'WORKSPACE'.
  expect([(await listed('dana')).length, (await listed('ben')).length]).toEqual([2, 0]);
  // Whoever copies it reads what their own copy collects.
  await ask('ben', 'POST /files/copy-item', { sourcePath: pagePath, destPath: 'harbour/Pay 3.html' });
  // The one he sees is Pay 3: `separateForms` makes whoever copies an editor of the copy's
  // dataset, unless they run the workspace anyway. The original and Pay 2 stay closed to him.
  expect((await listed('ben')).length).toBe(1);
});

test('the copy of such a form in another workspace has answers for the same people, too', async () => {
  const pagePath = 'dana/Bonus.html';
  await ask('dana', 'POST /files', { folderPath: 'dana', fileName: 'Bonus.html', content: '<p>Bonus</p>' });
  const form = { pagePath, formId: 'bonus', title: 'Bonus', fields: [{ name: 'sum' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  const content = `<form><button data-lx-write-target="${writeKey}">Send</button></form>`;
  await ask('dana', `POST /files/${pagePath}`, { content });
  // Asks within one workspace, since the original and its copy have the same title but different
  // lasting ids: the workspace's id goes into the hash.
  const idFor = async (person: string, workspace: string): Promise<string | undefined> => {
    const { body } = await ask(person, `GET /datasets?workspaceId=${workspace}`);
    return body.find(({ name }: DatasetSummary) => name === form.title)?.id;
  };
  const original = await idFor('dana', 'ws-dana');
  await ask('dana', `PATCH /datasets/${original}/access-scope`, { accessScope: 'MEMBERS' });
  const copy = { sourcePath: pagePath, destWorkspaceSlug: 'harbour', mode: 'copy' };
  expect((await ask('dana', 'POST /files/transfer-folder', copy)).status).toBe(200);
  expect(await idFor('dana', 'ws-harbour')).toBeDefined();
  // Ben works in ws-harbour and would find the copy there if its scope hadn't come along.
  expect(await idFor('ben', 'ws-harbour')).toBeUndefined();
});

test('whoever reads the answers to such a form hears nothing of its copy in a workspace that isn’t theirs', async () => {
  const pagePath = 'harbour/Shifts.html';
  await ask('dana', `POST /files/${pagePath}`, { content: '<p>Shifts</p>' });
  const form = { pagePath, formId: 'shifts', title: 'Shifts', fields: [{ name: 'day' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  const content = `<form><button data-lx-write-target="${writeKey}">Send</button></form>`;
  await ask('dana', `POST /files/${pagePath}`, { content });
  // No workspace is named, so the original and the copy are counted together wherever the person
  // may see them.
  const listed = async (person: string): Promise<DatasetSummary[]> =>
    (await ask(person, 'GET /datasets')).body.filter(({ name }: DatasetSummary) => name === form.title);
  const [{ id } = { id: '' }] = await listed('dana');
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  // Both are readers of the original, so that only their place in the other workspace can make a
  // difference to the copy.
  for (const userId of ['ben', 'chiara'])
    await ask('dana', `POST /datasets/${id}/members`, { userId, role: 'READER' });
  const copy = { sourcePath: pagePath, destWorkspaceSlug: 'ben', mode: 'copy' };
  expect((await ask('ben', 'POST /files/transfer-folder', copy)).status).toBe(200);
  // Ben sees the original and the copy that he made. Between workspaces `separateForms` passes on
  // the roles of those alone who belong to the new one, so chiara is left with the original.
  expect([(await listed('ben')).length, (await listed('chiara')).length]).toEqual([2, 1]);
});

test('what an analysis tells of answers is for those who may read them', async () => {
  const pagePath = 'harbour/Mood.html';
  await ask('dana', 'POST /files', { folderPath: 'harbour', fileName: 'Mood.html', content: '<p>Mood</p>' });
  const form = { pagePath, formId: 'mood', title: 'Mood', fields: [{ name: 'mood' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  await ask('chiara', `POST /ds/${writeKey}`, { data: { responses: { mood: 'low' } } });
  const { body } = await ask('dana', 'GET /datasets?workspaceId=ws-harbour');
  const { id } = body.find(({ name }: DatasetSummary) => name === form.title);
  const runs = `/pages/${encodeURIComponent(pageIdOf(pagePath))}/responses/analysis/runs`;
  const { runId } = (await ask('dana', `POST ${runs}`, { mode: 'general', prompt: 'How are they?' })).body;
  // Gives the number of runs listed and the status of one asked for by its id, as knowing an id
  // must not get round the list.
  const reads = async (person: string) => [
    (await ask(person, `GET ${runs}`)).body.runs.length,
    (await ask(person, `GET ${runs}/${runId}`)).status,
  ];
  expect(await reads('ben')).toEqual([1, 200]);
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  // Ben gets an empty list and a 404, neither of which tells him that there is an analysis.
  expect([await reads('ben'), await reads('dana'), await reads('ada')]).toEqual([
    [0, 404],
    [1, 200],
    [1, 200],
  ]);
});

test('answers that are for some people alone stay theirs when their page goes to another workspace', async () => {
  // With dana as the maker ben has to be kept out after the move; with ben as the maker he has to
  // keep his access.
  for (const maker of ['dana', 'ben']) {
    const pagePath = `${maker}/Wages/index.html`;
    await ask(maker, `POST /files/${pagePath}`, { content: '<p>Wages</p>' });
    const form = { pagePath, formId: 'wages', title: 'Wages', fields: [{ name: 'pay' }] };
    const { writeKey } = (await ask(maker, 'POST /form-keys', form)).body;
    await ask('chiara', `POST /ds/${writeKey}`, { data: { responses: { pay: 'sixpence' } } });
    const { body } = await ask(maker, `GET /datasets?workspaceId=ws-${maker}`);
    const { id } = body.find(({ name }: DatasetSummary) => name === form.title);
    await ask(maker, `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
    const wish = { sourcePath: `${maker}/Wages`, destWorkspaceSlug: 'harbour', mode: 'move' };
    // In the second round ws-harbour may hold a Wages folder already, so the new path is taken
    // from the answer and not assumed.
    const { destPath } = (await ask(maker, 'POST /files/transfer-folder', wish)).body;
    const reads = async (person: string) => {
      const answers = `GET /pages/${encodeURIComponent(pageIdOf(`${destPath}/index.html`))}/responses`;
      return JSON.stringify((await ask(person, answers)).body).includes('sixpence');
    };
    // Ada reads both, as she runs ws-harbour. Those who ran the former workspace but don't run the
    // new one become editors in `followedSharing`, so closing a dataset there doesn't cost them
    // their access. `maker` names the round in a failure.
    expect([await reads('ben'), await reads('ada')], maker).toEqual([maker === 'ben', true]);
  }
});

test('a booking that is for some people alone stays theirs when its folder goes to another workspace', async () => {
  await ask('dana', 'POST /files/dana/Tours/index.html', { content: '<p>Tours</p>' });
  const wish = { name: 'Tours', createdFromFilePath: 'dana/Tours/index.html' };
  const { id } = (await ask('dana', 'POST /workspaces/ws-dana/booking-datasets', wish)).body.dataset;
  await ask('dana', `PATCH /datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  const move = { sourcePath: 'dana/Tours', destWorkspaceSlug: 'harbour', mode: 'move' };
  expect((await ask('dana', 'POST /files/transfer-folder', move)).status).toBe(200);
  const lists = async (person: string) => {
    const { body } = await ask(person, 'GET /datasets?workspaceId=ws-harbour');
    // A booking keeps its id when it moves, unlike a form's dataset, so the old id has to turn up
    // in the new workspace.
    return body.some((one: DatasetSummary) => one.id === id);
  };
  // Ben works in ws-harbour, so the booking would be listed for him if its sharing had stayed
  // behind under ws-dana.
  expect([await lists('ben'), await lists('ada')]).toEqual([false, true]);
});

test('a page that is written after another one, as its translation is, collects for itself', async () => {
  const pagePath = 'harbour/Crew.html';
  await ask('dana', 'POST /files', { folderPath: 'harbour', fileName: 'Crew.html', content: '<p>Crew</p>' });
  const form = { pagePath, formId: 'crew', title: 'Crew', fields: [{ name: 'name' }] };
  const { writeKey } = (await ask('dana', 'POST /form-keys', form)).body;
  const content = `<form><button data-lx-write-target="${writeKey}">Envoyer</button></form>`;
  // The new page comes with the first one's key in its content and through the route for new
  // files, not the one for copies. It needs a key of its own all the same.
  const made = await ask('dana', 'POST /files', { folderPath: 'harbour', fileName: 'Équipage.html', content });
  // The name has a letter outside ASCII; `encodeURI` encodes it and leaves the slashes of the path
  // alone.
  const { body } = await ask('dana', `GET /files/${encodeURI(made.body.filePath)}`);
  // Without this check the next one would also pass if the form had lost its key altogether.
  expect(body.content).toContain('data-lx-write-target="');
  expect(body.content).not.toContain(writeKey);
});

test('a dataset for the people alone who were added keeps everybody else off, but for those who run the workspace', async () => {
  const wish = {
    name: 'Salaries',
    workspaceId: 'ws-harbour',
    createdFromPageId: pageIdOf('harbour/Open day/index.html'),
  };
  const { id } = (await ask('dana', 'POST /datasets', wish)).body;
  const route = `/datasets/${id}`;
  // Puts seeing and deciding side by side: whether the dataset is listed, and what a rename gives.
  // The rename really happens where it is allowed, so the dataset is looked up by id and not by
  // name.
  const uses = async (person: string) => {
    const { body } = await ask(person, 'GET /datasets');
    const isListed = body.some((one: DatasetSummary) => one.id === id);
    return [isListed, (await ask(person, `PATCH ${route}`, { name: 'Pay' })).status];
  };
  await ask('dana', `PATCH ${route}/access-scope`, { accessScope: 'MEMBERS' });
  expect([await uses('ben'), await uses('dana'), await uses('ada')]).toEqual([
    [false, 404],
    [true, 200],
    [true, 200],
  ]);
  // Ben can't close what he can't find, so the dataset is opened again first.
  await ask('dana', `PATCH ${route}/access-scope`, { accessScope: 'WORKSPACE' });
  await ask('ben', `PATCH ${route}/access-scope`, { accessScope: 'MEMBERS' });
  // Closing it made ben an editor, and that role alone lets him go on deciding.
  expect(await uses('ben')).toEqual([true, 200]);
  await ask('ada', 'DELETE /workspaces/ws-harbour/members/ben');
  // His role must not outlast his place in the workspace: left in the record, it would still make
  // the workspace one that concerns him.
  expect(await uses('ben')).toEqual([false, 404]);
});
