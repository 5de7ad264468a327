// What the forms of a workspace have collected is listed for those who work there, with the way to each form's page.
import { expect, test } from 'vitest';
import type { TreeNode } from '#shared/files/tree-node.ts';
import type { DatasetSummary, HubDatasets } from '#shared/responses/dataset-summary.ts';
import type { ResponsesList } from '#shared/responses/routes.ts';
import { testService } from '../test-service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

/**
 * One service serves all the tests below, and what one of them leaves is there for the next. So
 * they use paths of their own and mostly look for their own entry in a list.
 */
const service = testService();

/**
 * Signs the person in anew for each call, then sends the request as them. The status isn't looked
 * at: a refusal comes back as its parsed body, and the tests notice it by the field that is
 * missing.
 */
async function ask<Answer>(person: string, path: string, body?: object, method = 'POST'): Promise<Answer> {
  // The cookies come with the sign-in's own answer. If fetch followed a redirect, only the headers
  // of the last answer would be left to read.
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookies = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const headers = { cookie: cookies.join('; '), origin: service.origin, 'Content-Type': 'application/json' };
  // Without a body nothing is spread into the options, so the call is a GET and the method is
  // ignored. That is why calls with nothing to say still pass an empty object when they have to be
  // a POST.
  const request = body && { method, body: JSON.stringify(body) };
  return (await fetch(`${service.origin}/api/v1${path}`, { headers, ...request })).json();
}

test('those who work in a workspace see its datasets, and its readers none', async () => {
  const pagePath = 'harbour/Spring fair/Plan/index.html';
  const form = { pagePath, formId: 'help', title: 'Helpers', fields: [{ name: 'mail' }] };
  const { writeKey } = await ask<{ writeKey: string }>('ben', '/form-keys', form);
  // Chiara may send an answer with the key alone, although the list of datasets is empty for her
  // further down.
  await ask('chiara', `/ds/${writeKey}`, { data: { responses: { mail: 'c' } } });
  const listed = (person: string) => ask<DatasetSummary[]>(person, '/datasets?workspaceId=ws-harbour');
  const helpers = (await listed('ben')).find(({ name }) => name === 'Helpers')!;
  expect(helpers).toMatchObject({ kind: 'form', workspaceId: 'ws-harbour', _count: { rows: 1 } });
  // The dataset's page id has to lead back to the very path for which the key was asked.
  expect(await ask('ben', `/pages/${helpers.createdFromPageId}`)).toMatchObject({ filePath: pagePath });
  expect(await listed('chiara')).toEqual([]);
  const pages = await ask<{ page: string }[]>('ben', '/datasets/overview');
  expect(pages.find(({ page }) => page === pagePath)).toMatchObject({ count: 1, lastAt: expect.any(Number) });
});

test('whoever may change a page only tries its plain form in the app, and its readers answer it', async () => {
  const pagePath = 'harbour/Spring fair/rsvp.html';
  await ask('ben', `/files/${pagePath}`, { content: '<form><input name="who"></form>' });
  // Both send the same kind of answer to the same page. Ben, who may change it, leaves a test;
  // Chiara, who only reads it, leaves a real one.
  for (const who of ['ben', 'chiara']) await ask(who, '/form-answers', { pagePath, data: { who } });
  const page = encodeURIComponent(pageIdOf(pagePath));
  const { submissions } = await ask<ResponsesList>('ben', `/pages/${page}/responses`);
  // The order of arrival doesn't matter here: sorted as text, false comes before true.
  expect(submissions.map(({ isTest }) => isTest).sort()).toEqual([false, true]);
  // Capitals and an accent that the path doesn't have: the search must find "Spring fair/rsvp" all
  // the same.
  const typed = encodeURIComponent('SPRÍNG fair/rsvp');
  const { datasets } = await ask<HubDatasets>('ben', `/datasets/hub?workspaceId=ws-harbour&q=${typed}`);
  expect(datasets).toContainEqual(
    expect.objectContaining({ createdFromPageId: pageIdOf(pagePath), realCount: 1, testCount: 1 }),
  );
  const { tree } = await ask<{ tree: TreeNode[] }>('ben', '/folders/import', { path: 'harbour/Spring fair' });
  // Two answers were sent, but the tree counts only the real one.
  expect(tree.find(({ path }) => path === pagePath)).toMatchObject({ responseCount: 1, responsesThisWeek: 1 });
});

test('a page reads answers where everybody who may write in it may read them', async () => {
  const write = (path: string, content: string) => ask('ada', `/files/${path}`, { content });
  const [survey, figures, other] = ['ada/Survey/form.html', 'ada/Figures/page.html', 'harbour/figures.html'];
  const form = { pagePath: survey, formId: 'f', title: 'Survey', fields: [{ name: 'mail' }] };
  const { writeKey } = await ask<{ writeKey: string }>('ada', '/form-keys', form);
  // All three pages carry the key, so a refusal for one of them can't come from a missing key. The
  // plain page below is the opposite case: it lies beside the figures, but without the key.
  for (const page of [survey, figures, other]) await write(page, `<p data-key="${writeKey}">`);
  await write('ada/Figures/plain.html', '<p>');
  await ask('chiara', `/ds/${writeKey}`, { data: { responses: { mail: 'c' } } });
  const read = async (page: string, by = 'ada') => {
    const answer = await ask<{ total?: number }>(by, `/ds/${writeKey}?pagePath=${encodeURIComponent(page)}`);
    // Only a missing total counts as refused. A total of 0 is kept, since ?? replaces nothing but
    // null and undefined.
    return answer.total ?? 'refused';
  };
  const readAll = async () => [await read(survey), await read(figures)];
  expect(await readAll()).toEqual([1, 1]);
  // Ada asks each time and may read the answers herself. What decides is the page: one doesn't
  // hold the key, the other lies in a workspace where others write too.
  for (const page of ['ada/Figures/plain.html', other]) expect(await read(page), page).toBe('refused');
  expect(await read(figures, 'chiara')).toBe('refused');

  const share = (folderPath: string, includeResponses: boolean) =>
    ask('ada', '/workspaces/ws-ada/share', {
      folderId: folderPath,
      folderPath,
      emailOrUserId: 'emil@lumivex.test',
      role: 'EDITOR',
      includeResponses,
    });
  await share('ada/Figures', true);
  // Emil may now write in the figures but has no access to the survey's answers, so that page
  // would show him more than he may see. The survey's own page isn't shared yet and reads on.
  expect(await readAll()).toEqual([1, 'refused']);
  await share('ada/Survey', false);
  // Now he may write in the survey as well, but without its responses, so even the form's own page
  // is refused.
  expect(await readAll()).toEqual(['refused', 'refused']);
  await share('ada/Survey', true);
  // Sharing the same folder again replaces what was said before. Everybody who writes in either
  // page may now read the answers, and both get them back.
  expect(await readAll()).toEqual([1, 1]);
});

test('a colleague’s page reads on in a private folder what lies around it or is open to them, and nothing else', async () => {
  for (const name of ['Mine', 'Votes'])
    await ask('ada', '/folders', { parentPath: 'harbour', name, accessScope: 'PRIVATE' });
  // Makes a page with a form and puts the form's key into it, so that the page itself names the
  // dataset that it belongs to.
  const keyOf = async (by: string, pagePath: string) => {
    await ask(by, `/files/${pagePath}`, { content: '<p>' });
    const form = { pagePath, formId: 'f', title: 'Survey', fields: [{ name: 'mail' }] };
    const { writeKey } = await ask<{ writeKey: string }>(by, '/form-keys', form);
    await ask(by, `/files/${pagePath}`, { content: `<p data-key="${writeKey}">` });
    return writeKey;
  };
  const forms = [keyOf('ben', 'harbour/Boats/form.html'), keyOf('ben', 'harbour/Open/form.html')];
  // The totals below follow this order: Boats, Open, Votes. Promise.all keeps it, whichever key
  // comes first.
  const keys = await Promise.all([...forms, keyOf('ada', 'harbour/Votes/form.html')]);
  const content = keys.map((key) => `<p data-key="${key}">`).join('');
  await ask('ben', '/files/harbour/Boats/board.html', { content });
  // Ben's board and the form beside it move together into Ada's private folder. From here on the
  // board is a page by somebody else in a place that only she keeps.
  await ask('ada', '/items/move', { sourcePath: 'harbour/Boats', destinationFolder: 'harbour/Mine' });
  await ask('ada', '/files/harbour/Mine/own.html', { content });
  const read = (page: string) =>
    Promise.all(keys.map((key) => ask<{ total?: number }>('ada', `/ds/${key}?pagePath=harbour/Mine/${page}`)));
  const [board, own] = [await read('Boats/board.html'), await read('own.html')];
  // Nobody has answered, so 0 means that it was read and undefined that it was refused. The form
  // in Boats came along, the one in Open is open to Ben, but the votes are private to Ada: his
  // page doesn't get them, even when she is the one who opens it.
  expect(board.map(({ total }) => total)).toEqual([0, 0, undefined]);
  // The same three keys in the same folder, but in a page that Ada wrote herself: all are read.
  expect(own.map(({ total }) => total)).toEqual([0, 0, 0]);
});

test('the answers to a form in a private folder are read by its keeper alone, whichever page asks', async () => {
  await ask('ada', '/folders', { parentPath: 'harbour', name: 'Ballot', accessScope: 'PRIVATE' });
  const [ballot, notes] = ['harbour/Ballot/form.html', 'harbour/Notes/page.html'];
  await ask('ada', `/files/${ballot}`, { content: '<p>' });
  const form = { pagePath: ballot, formId: 'f', title: 'Ballot', fields: [{ name: 'vote' }] };
  const { writeKey } = await ask<{ writeKey: string }>('ada', '/form-keys', form);
  for (const page of [ballot, notes])
    await ask('ada', `/files/${page}`, { content: `<p data-key="${writeKey}">` });
  // The private folder keeps the answers from being read, not from being sent: the key is enough
  // for Chiara to vote.
  await ask('chiara', `/ds/${writeKey}`, { data: { responses: { vote: 'yes' } } });
  const read = async (by: string, page?: string) => {
    const query = page ? `?pagePath=${encodeURIComponent(page)}` : '';
    return (await ask<{ total?: number }>(by, `/ds/${writeKey}${query}`)).total ?? 'refused';
  };
  // First without a page, as the keeper herself, then through the form's own page in the private
  // folder.
  expect([await read('ada'), await read('ada', ballot)]).toEqual([1, 1]);
  // Ben writes in the notes, too, and knows the key from the published form.
  expect([await read('ben'), await read('ada', notes)]).toEqual(['refused', 'refused']);
});

test('a page that somebody has sent reads the answers to its own form until these are for some people alone', async () => {
  const wire = {
    pagePath: 'ben/Poll/form.html',
    title: 'P',
    html: '<form data-lx-quiz="P"><input name="a"></form>',
  };
  // The answer is the same page with a key written into it, which is what gets saved and sent on.
  const { html } = await ask<{ html: string }>('ben', '/capture-pages/wire', wire);
  await ask('ben', `/files/${wire.pagePath}`, { content: html });
  const offer = { sourcePaths: ['ben/Poll'], destWorkspaceId: 'ws-emil', mode: 'copy' };
  const { id } = await ask<{ id: string }>('ben', '/folder-deliveries', offer);
  await ask('emil', `/folder-deliveries/${id}/accept`, {});
  const { content } = await ask<{ content: string }>('emil', '/files/emil/Poll/form.html');
  // The key is taken from Emil's copy after he has accepted it, not from the page that Ben sent.
  const [key] = /lk_\w+/.exec(content)!;
  const read = async () =>
    (await ask<{ total?: number }>('emil', `/ds/${key}?pagePath=emil/Poll/form.html`)).total ?? 'refused';
  // Nobody has answered yet: 0 says that the page may read, where a refusal would have no total.
  expect(await read()).toBe(0);
  const [dataset] = await ask<DatasetSummary[]>('emil', '/datasets?workspaceId=ws-emil');
  // Neither the page nor the reader changes, only who the answers are for. That alone turns the 0
  // into a refusal.
  await ask('emil', `/datasets/${dataset!.id}/access-scope`, { accessScope: 'MEMBERS' }, 'PATCH');
  expect(await read()).toBe('refused');
});

test('the list of forms is there also when somebody has asked for the key of a form in a folder', async () => {
  // Neither path is a page: one is a folder, the other the whole workspace. The list has to come
  // back in spite of both entries.
  for (const pagePath of ['harbour/Spring fair', 'harbour'])
    await ask('ben', '/form-keys', { pagePath, formId: 'f', title: `In ${pagePath}`, fields: [] });
  const { datasets } = await ask<HubDatasets>('ada', '/datasets/hub?workspaceId=ws-harbour');
  expect(datasets).toContainEqual(expect.objectContaining({ name: 'In harbour/Spring fair' }));
});

test('a form that is copied to another workspace collects for whoever has it there', async () => {
  const pagePath = 'ada/Quiz night/quiz.html';
  const wire = { pagePath, title: 'Boats', html: '<form data-lx-quiz="Boats"><input name="a"></form>' };
  const { html } = await ask<{ html: string }>('ada', '/capture-pages/wire', wire);
  await ask('ada', `/files/${pagePath}`, { content: html });
  const copy = { sourcePath: 'ada/Quiz night', destWorkspaceSlug: 'harbour', mode: 'copy' };
  const { destPath } = await ask<{ destPath: string }>('ada', '/files/transfer-folder', copy);
  // The service says where the copy went, so the path is taken from its answer and not put
  // together here.
  const { content } = await ask<{ content: string }>('ada', `/files/${destPath}/quiz.html`);
  const [key] = /lk_\w+/.exec(content)!;
  // The copy must have a key of its own; with the old one, its answers would go to Ada's original.
  expect(html).not.toContain(key);
  await ask('ben', `/ds/${key}`, { data: { score: 1 } });
  const pages = await ask<{ page: string; count: number }[]>('ada', '/datasets/overview');
  const counts = Object.fromEntries(pages.map(({ page, count }) => [page, count]));
  // The original is listed with 0 rather than left out, so a form without answers appears in the
  // overview too.
  expect([counts[`${destPath}/quiz.html`], counts[pagePath]]).toEqual([1, 0]);
});

test.each(['ada', 'harbour'])(
  'a quiz that was saved on a computer and is uploaded to %s collects for itself',
  async (slug) => {
    // Each run has an original of its own, such as "ada/Tests/For harbour.html", so an answer from
    // one run can't spoil the count of the other.
    const pagePath = `ada/Tests/For ${slug}.html`;
    const wire = { pagePath, title: 'Rivers', html: '<form data-lx-quiz="Rivers"><input name="a"></form>' };
    const { html } = await ask<{ html: string }>('ada', '/capture-pages/wire', wire);
    await ask('ada', `/files/${pagePath}`, { content: html });
    // The size is announced in bytes, which can be more than the characters of the text, and the
    // whole file goes up as a single chunk.
    const data = Buffer.from(html);
    const file = { destPath: slug, fileName: 'Next year.html', totalSize: data.length };
    const { uploadId } = await ask<{ uploadId: string }>('ada', '/uploads/init', file);
    await ask('ada', `/uploads/${uploadId}/chunk`, { chunkIndex: 0, data: data.toString('base64') });
    const { filePath } = await ask<{ filePath: string }>('ada', `/uploads/${uploadId}/complete`, {});
    const { content } = await ask<{ content: string }>('ada', `/files/${filePath}`);
    // The key is read from the uploaded page. Had the upload kept the one in the file, this answer
    // would count for the original, and the last line would find the 1 on the wrong side.
    await ask('ada', `/ds/${/lk_\w+/.exec(content)![0]}`, { data: { score: 1 } });
    const pages = await ask<{ page: string; count: number }[]>('ada', '/datasets/overview');
    const counts = Object.fromEntries(pages.map(({ page, count }) => [page, count]));
    expect([counts[filePath], counts[pagePath]]).toEqual([1, 0]);
  },
);
